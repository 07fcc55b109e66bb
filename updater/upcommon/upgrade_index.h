#pragma once

#include "ftcommon/suite/program_descriptor.h"

#include <vector>

/// What is installed, what the exchange server offers for it, and whether a package is fit to be unpacked.

/// A package that leads one program from one ID to the next.
struct upgrade_entry
{
    QString fplx; ///< the program's code as the index writes it
    QString id;   ///< that the program has afterwards
    QString url, md5;
    enum class progress { listed, fetched, unpacked } state = progress::listed;

    QString file_name() const { return fplx + "_" + id + ".Zip"; }
};

/// The issuing programs by code, then the hub; none when a descriptor is there but cannot be read.
std::optional<std::vector<program_descriptor>> of_read_config_update(bool ab_tip);

/// For each program the chain of packages that starts at its ID; none when the file is no whole index.
std::optional<std::vector<upgrade_entry>> of_read_xml_downloadconfig(const QString &as_filename,
                                                                     const std::vector<program_descriptor> &installed, bool ab_tip);

/// `as_md5` is the digest of the program's code and the file's digest.
bool of_checkfilemd5(const QString &as_fplx, const QString &as_filename, const QString &as_md5, bool ab_tip);

/// False for a package that was made from a used installation and would put its database, disks or key in place of ours.
bool leaves_data_alone(const QString &as_filename, bool ab_tip);
