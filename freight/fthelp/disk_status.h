#pragma once

#include <QString>

/// The first state set in a disk's status word that concerns the operator.
struct disk_status
{
    QString text; ///< "": nothing to tell
    bool usable = true;
};

disk_status read_status_word(int ai_type, const QString &word);
