#pragma once

#include <QByteArray>
#include <QStringList>

#include <optional>

/// The upgrade packages in a folder. Each is named CODE_FROM_TO.zip: its program, the ID that it starts from and the one
/// that it leads to.
class upgrade_shelf
{
public:
    explicit upgrade_shelf(const QString &folder); ///< is made where there is none

    /// Packages that don't bring their program's descriptor with the new ID, and so would be installed again and again.
    QStringList unfit() const;
    /// "Upgrade.Xml", zipped. A package's address is `prefix` and its name.
    QByteArray index(const QString &prefix) const;
    std::optional<QByteArray> package(const QString &name) const;

private:
    QString folder_;
};
