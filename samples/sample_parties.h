#pragma once

#include <QString>

#include <vector>

/// A company with which the sample's carrier does business. All of them are invented.
struct sample_party
{
    QString code; ///< in the saved list; subsidiaries continue their group's code
    QString name, number;
    QString city;
    QString goods; ///< what it sends
};

/// Fifty each.
const std::vector<sample_party> &consignors();
const std::vector<sample_party> &consignees();

/// A taxpayer number of 15 characters: the district, then an organisation's code with its check character.
QString taxpayer_number(const QString &district, int organisation);
