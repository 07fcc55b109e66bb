#pragma once

#include "ftcommon/transport/exchange_transport.h"
#include "upcommon/upgrade_index.h"

/// The updater's exchange object: it brings the installed programs up to what the exchange server offers.
///
/// Nothing of its progress is stored. A package's descriptor is the last of its files to be put in place, so a new run
/// begins again at the package where this one was stopped.
class uo_internet : public exchange_transport
{
public:
    uo_internet(rt::host *where, const QString &own_name);

    bool of_checkparameter(bool ab_tip) override;

    /// Up to ten passes with pauses between them; whether one came to its end, also with nothing to upgrade.
    bool of_internet_upgrade_program();
    /// One pass, which goes on where the one before failed.
    bool of_upgrade_program(bool ab_tip);

    /// Ends passes, pauses and waits for good; a package is never left half unpacked.
    void stop() { stopped = true; }
    /// Lets ten seconds pass while the windows answer; false when the upgrade was stopped.
    bool pause();

private:
    enum class stage { reading_descriptors, fetching_index, fetching_packages, unpacking, finished };

    void of_read_config_program();

    // --- One for each stage; each names the next one
    bool read_descriptors(bool ab_tip);
    bool fetch_index(bool ab_tip);
    bool fetch_packages(bool ab_tip);
    bool unpack_packages(bool ab_tip);

    bool is_fit(const upgrade_entry &entry, bool ab_tip) const;
    bool wait_for_programs();
    bool goes_on(double after_seconds = 0);
    void clear_up();

    stage is_upgrade_state = stage::reading_descriptors;
    std::vector<program_descriptor> installed;
    std::vector<upgrade_entry> entries;
    bool stopped = false;
};
