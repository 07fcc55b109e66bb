/*
 * Upgrades the installed programs in stages: read their descriptors, fetch the index, fetch the
 * packages it lists, unpack them. Each stage sets is_upgrade_state to the next one only when it
 * succeeds, so a failed pass leaves the state for the following pass to go on from. Every wait
 * runs through goes_on(), which lets the windows work and reports when stop() was called.
 */
#include "upcommon/uo_internet.h"

#include "ftcommon/settings/nvo_profile.h"
#include "ftcommon/suite/nvo_processes.h"
#include "runtime/core/clock.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"
#include "runtime/windows/window.h"

namespace {

constexpr int most_passes = 10, pause_seconds = 10;
constexpr double step_seconds = 0.1; ///< a wait notices a stop that soon
const QString is_downloadupdate = "Upgrade.Xml";

using progress = upgrade_entry::progress;

} // namespace

uo_internet::uo_internet(rt::host *where, const QString &own_name)
    : exchange_transport(where, own_name, "temp/updater", "/servlet/WsbsClient")
{
    of_read_config_program();
}

// --- Settings

/// The updater uses no proxy.
void uo_internet::of_read_config_program()
{
    const nvo_profile profile;
    settings.host = profile.of_vorn_read_host();
    settings.http_port = profile.of_vorn_read_httpport();
    settings.ssl_port = profile.of_vorn_read_sslport();
}

bool uo_internet::of_checkparameter(bool ab_tip)
{
    if (settings.host.isEmpty()) return refuse("外网受理服务器ＩＰ或域名内容错误！", ab_tip);
    return (rt::is_number(settings.http_port) && rt::is_number(settings.ssl_port)) || refuse("外网受理服务器应用端口号内容错误！", ab_tip);
}

// --- Passes

bool uo_internet::of_internet_upgrade_program()
{
    if (settings.host.isEmpty() || settings.http_port.isEmpty()) return false;
    bool completed = false;
    // The order of the conditions matters: a completed pass ends the loop without another pause,
    // and a stop during the pause prevents the next pass.
    for (int pass = 0; pass < most_passes && !completed && pause(); ++pass) completed = of_upgrade_program(false);
    // A stop during this last pause makes the result false even if a pass was completed.
    return pause() && completed;
}

bool uo_internet::of_upgrade_program(bool ab_tip)
{
    // Each condition looks at the state anew, so one call can run through all stages. After a
    // failure in fetch_packages() the next call skips the first two, and with no programs
    // installed the state is finished at once.
    if (is_upgrade_state == stage::reading_descriptors && !read_descriptors(ab_tip)) return false;
    if (is_upgrade_state == stage::fetching_index && !fetch_index(ab_tip)) return false;
    if (is_upgrade_state == stage::fetching_packages && !fetch_packages(ab_tip)) return false;
    if (is_upgrade_state == stage::unpacking && !unpack_packages(ab_tip)) return false;
    clear_up();
    return true;
}

bool uo_internet::read_descriptors(bool ab_tip)
{
    const auto found = of_read_config_update(ab_tip);
    if (!found) return false;
    installed = *found;
    is_upgrade_state = installed.empty() ? stage::finished : stage::fetching_index;
    return true;
}

/// Its digests vouch for all that is unpacked, so the index comes over HTTPS alone, and never from an earlier run.
bool uo_internet::fetch_index(bool ab_tip)
{
    remove_work_files({is_downloadzip, is_downloadupdate});
    const QString archive = work_file(is_downloadzip);
    if (!reach(settings.ssl_port, ab_tip, false)
        || !of_getssltofile(settings.host, port_number(settings.ssl_port), "/download/upgrade.Zip", archive, ab_tip)
        || !of_extracefile(archive, is_pathname, "", ab_tip))
        return false;
    const auto offered = of_read_xml_downloadconfig(work_file(is_downloadupdate), installed, ab_tip);
    if (!offered) return false;
    entries = *offered;
    is_upgrade_state = stage::fetching_packages;
    return true;
}

bool uo_internet::fetch_packages(bool ab_tip)
{
    for (upgrade_entry &entry : entries) {
        if (entry.state != progress::listed) continue;
        // An entry counts as fetched only after its check, so a damaged download is fetched again
        // in the next pass, while those already marked are skipped.
        if (!goes_on() || !of_gethttptofile(entry.url, work_file(entry.file_name()), ab_tip) || !is_fit(entry, ab_tip)) return false;
        entry.state = progress::fetched;
    }
    is_upgrade_state = stage::unpacking;
    return true;
}

/// A package may have lain there for hours, so it is checked again.
bool uo_internet::unpack_packages(bool ab_tip)
{
    for (upgrade_entry &entry : entries) {
        if (entry.state != progress::fetched) continue;
        // Asked before every package, since a program may have been started again while the one
        // before was unpacked.
        if (!wait_for_programs()) return false;
        if (!is_fit(entry, ab_tip) || !of_extracefile(work_file(entry.file_name()), ".\\", "", ab_tip)) {
            // Only this entry goes back. If the second of three fails, the states are unpacked,
            // listed and fetched: the next pass fetches the second alone and then unpacks the
            // second and third.
            entry.state = progress::listed;
            is_upgrade_state = stage::fetching_packages;
            return false;
        }
        entry.state = progress::unpacked;
    }
    is_upgrade_state = stage::finished;
    return true;
}

bool uo_internet::is_fit(const upgrade_entry &entry, bool ab_tip) const
{
    const QString package = work_file(entry.file_name());
    // The digest comes first, so the list of contents is only looked at in a package that the
    // index vouches for.
    return of_checkfilemd5(entry.fplx, package, entry.md5, ab_tip) && leaves_data_alone(package, ab_tip);
}

void uo_internet::clear_up()
{
    remove_work_files({is_uploadxml, is_uploadzip, is_downloadxml, is_downloadzip, is_downloadupdate});
    for (const upgrade_entry &entry : entries) remove_work_files({entry.file_name()});
}

// --- Waiting

bool uo_internet::wait_for_programs()
{
    while (goes_on() && !nvo_processes::of_checkprocesses(true)) {
        rt::open_window("w_popup");
        // The loop is empty because goes_on() does the waiting; it ends when the notice has closed
        // or the upgrade was stopped.
        while (rt::find_window("w_popup") && goes_on(step_seconds)) {
        }
        pause();
    }
    return !stopped;
}

bool uo_internet::pause()
{
    // The end is a point in time and not a number of steps, since a step lasts longer when the
    // windows have work to do.
    const qint64 end = rt::current_clock().monotonic_ms() + pause_seconds * 1000;
    while (rt::current_clock().monotonic_ms() < end && goes_on(step_seconds)) {
    }
    return !stopped;
}

/// Lets the windows answer first: a request to close may be waiting.
bool uo_internet::goes_on(double after_seconds)
{
    if (!stopped) rt::pause(after_seconds);
    // stopped is read again because a window may have called stop() during rt::pause().
    return !stopped;
}
