/*
 * Turns a folder of zipped packages into a zipped XML index, and hands out single packages. The
 * file names carry the facts, so a file whose name doesn't fit the pattern is left out of every
 * answer. The folder is read anew at each call, so packages that come or go show without a
 * restart.
 */
#include "outside/server/upgrade_shelf.h"

#include "outside/transfer/archive.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QMap>
#include <QRegularExpression>
#include <QXmlStreamReader>

namespace {

struct package_name
{
    QString file, code, from, to;
};

std::vector<package_name> packages_in(const QString &folder)
{
    // No part can hold an underscore: A_1.0_1.1.zip gives A, 1.0 and 1.1, while A_B_1.0_1.1.zip is
    // passed over.
    static const QRegularExpression form("^([A-Za-z0-9.-]+)_([A-Za-z0-9.-]+)_([A-Za-z0-9.-]+)\\.zip$");
    std::vector<package_name> found;
    for (const QString &file : rt::files_in(folder, "*.zip"))
        if (const auto parts = form.match(file); parts.hasMatch())
            found.push_back({file, parts.captured(1), parts.captured(2), parts.captured(3)});
    return found;
}

QString descriptor_id(const QByteArray &package, const QString &code)
{
    constexpr qint64 largest_descriptor = 1 << 20;
    QXmlStreamReader descriptor(rt::from_gbk(archive::file_in(package, "ini/vorn" + code + ".xml", largest_descriptor).value_or("")));
    // The reader also reports its end after an error, so a missing or broken descriptor leads to
    // the empty ID below.
    while (!descriptor.atEnd())
        if (descriptor.readNext() == QXmlStreamReader::StartElement && descriptor.attributes().value("name") == u"ID")
            return descriptor.attributes().value("value").toString();
    return {};
}

QByteArray md5(const QByteArray &bytes) { return QCryptographicHash::hash(bytes, QCryptographicHash::Md5).toHex(); }

QString index_entry(const package_name &name, const QByteArray &content, const QString &prefix)
{
    // All values are filled in by one call, so a percent sign in the prefix isn't taken for
    // another place. The checksum is a nested one: the content's MD5 as hexadecimal text, put
    // behind the lower-case code and hashed again.
    return QString("<Fplx ID=\"%1\"><ID>%2</ID><VERSION>%2</VERSION><SIZE>%3</SIZE><URL>%4</URL><MD5>%5</MD5></Fplx>\r\n")
        .arg(name.from, name.to, QString::number(content.size()), prefix + name.file, md5(name.code.toLower().toLatin1() + md5(content)));
}

} // namespace

upgrade_shelf::upgrade_shelf(const QString &folder) : folder_(folder)
{
    if (rt::folder_exists(QFileInfo(folder).path())) rt::make_folder(folder); // the office's own has its own rights
}

QStringList upgrade_shelf::unfit() const
{
    QStringList files;
    // A package that can't be read has an empty ID, which no file name can hold, so it is listed
    // too.
    for (const package_name &name : packages_in(folder_))
        if (descriptor_id(package(name.file).value_or(""), name.code) != name.to) files << name.file;
    return files;
}

QByteArray upgrade_shelf::index(const QString &prefix) const
{
    QMap<QString, QString> entries;
    // Packages of one program share a block, and the map sorts the blocks by code.
    for (const package_name &name : packages_in(folder_)) entries[name.code] += index_entry(name, package(name.file).value_or(""), prefix);

    QString text = "<?xml version=\"1.0\" encoding=\"GBK\"?>\r\n<Upgrade>\r\n";
    for (const QString &code : entries.keys()) text += "<Configure Fplx=\"" + code + "\">\r\n" + entries[code] + "</Configure>\r\n";
    return archive::packed({{"Upgrade.Xml", rt::to_gbk(text + "</Upgrade>")}});
}

std::optional<QByteArray> upgrade_shelf::package(const QString &name) const
{
    // Only a name found in the folder is read, so ../x.zip yields nothing.
    for (const package_name &known : packages_in(folder_))
        if (known.file == name) return rt::read_file(folder_ + "/" + name);
    return {};
}
