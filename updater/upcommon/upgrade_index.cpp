/*
 * Finds the installed programs, works out from the index which packages each one still needs, and
 * judges a fetched package. The descriptors from of_read_config_update feed
 * of_read_xml_downloadconfig, which lists each program's packages in the order in which one ID
 * leads to the next. Both return no value on failure, which callers must tell from an empty list:
 * nothing installed, or nothing to upgrade. of_checkfilemd5 and leaves_data_alone each test a
 * package file and share one error message.
 */
#include "upcommon/upgrade_index.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/xml/nvo_xmlparser.h"
#include "outside/cipher/cipher.h"
#include "outside/transfer/archive.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

QStringList program_codes()
{
    QStringList codes;
    for (int fplx = 0; fplx <= 255; ++fplx) codes << nvo_common::type_code(fplx);
    return codes << "kj";
}

/// The parser reads what it can; only the root's end tells that nothing is missing.
bool is_whole(const QString &text, const nvo_xmlparser &root)
{
    // Comments go first, so that one behind the root's end does not hide it.
    static const QRegularExpression comments("<!--.*?-->", QRegularExpression::DotMatchesEverythingOption);
    // With a root "Index", a text that ends in "</Index>" and white space passes; one cut off
    // after "</Configure>" does not.
    const QString ending = QString(R"((</%1\s*>|<%1(\s[^<>]*)?/>)\s*\z)").arg(QRegularExpression::escape(root.tag));
    return !root.tag.isEmpty()
        && QString(text).remove(comments).contains(QRegularExpression(ending, QRegularExpression::CaseInsensitiveOption));
}

// "2.1-b" passes; "../x" fails on its leading dot and "a/b" on the slash. An empty text passes
// too.
bool can_name_a_file(const QString &text)
{
    static const QRegularExpression harmless("\\A(?!\\.)[A-Za-z0-9._-]*\\z");
    return text.contains(harmless);
}

/// The first child with that tag whose attribute has that value.
nvo_xmlparser *child_with(nvo_xmlparser &parent, const QString &tag, const QString &attribute, const QString &value,
                          Qt::CaseSensitivity cases)
{
    // The parent keeps the position of the search, so getnextelement goes on from this call.
    nvo_xmlparser *child = parent.getelementnamed(tag);
    while (child && child->getattributevalue(attribute).compare(value, cases) != 0) child = parent.getnextelement();
    return child;
}

// A missing tag gives the same empty string as an empty element.
QString text_of(nvo_xmlparser &parent, const QString &tag)
{
    const nvo_xmlparser *child = parent.getelementnamed(tag);
    return child ? child->text : QString();
}

/// The chain ends before a package that leads back to an ID already passed.
void add_chain(std::vector<upgrade_entry> &entries, nvo_xmlparser &index, const program_descriptor &program)
{
    nvo_xmlparser *offers = child_with(index, "Configure", "Fplx", program.fplx, Qt::CaseInsensitive);
    if (!offers) return;
    QStringList passed {program.id};
    // The attribute ID is where a package starts, the child element ID where it leads. From "5",
    // the offers 5 to 6 and 6 to 7 give the entries "6" and "7"; the search for "7" then ends the
    // loop.
    while (nvo_xmlparser *offer = child_with(*offers, "Fplx", "ID", passed.last(), Qt::CaseSensitive)) {
        const upgrade_entry entry {offers->getattributevalue("Fplx"), text_of(*offer, "ID"), text_of(*offer, "URL"),
                                   text_of(*offer, "MD5")};
        // Entries already added stay; only the rest of the chain is dropped. Code and ID are
        // tested because file_name() is built from them.
        if (passed.contains(entry.id) || !can_name_a_file(entry.fplx) || !can_name_a_file(entry.id)) return;
        entries.push_back(entry);
        passed << entry.id;
    }
}

// The values go to digest::MD5 as they are, so they must not be renumbered.
enum md5_of { text = 1, file = 2 };

// `as_data` is the text itself or a file's name, depending on `ai_type`.
bool of_get_md5(md5_of ai_type, const QString &as_data, QByteArray &as_md5)
{
    return digest::MD5(ai_type, rt::to_gbk(as_data), as_md5) == 1;
}

bool accept_package(bool is_fit, bool ab_tip)
{
    if (!is_fit && ab_tip) rt::message_box("错误信息", "下载的设计升级包内容有问题！");
    return is_fit;
}

} // namespace

std::optional<std::vector<program_descriptor>> of_read_config_update(bool ab_tip)
{
    std::vector<program_descriptor> installed;
    for (const QString &code : program_codes()) {
        const QString file = program_descriptor::file(code);
        // No descriptor means not installed, which is no failure.
        if (!QFileInfo::exists(rt::path(file))) continue;
        const auto program = program_descriptor::read(file, ab_tip);
        if (!program) return {};
        // Only the descriptor's side is lowered, so codes in the list match only in lower case. A
        // descriptor with another code is passed over silently.
        if (program->fplx.toLower() == code) installed.push_back(*program);
    }
    return installed;
}

std::optional<std::vector<upgrade_entry>> of_read_xml_downloadconfig(const QString &as_filename,
                                                                     const std::vector<program_descriptor> &installed, bool ab_tip)
{
    QString text;
    nvo_xmlparser index;
    if (!rt::file_exists(as_filename) || !nvo_common::of_readblobfile(as_filename, text, ab_tip)) return {};
    if (!index.loadxml(text) || !is_whole(text, index)) return {};
    std::vector<upgrade_entry> entries;
    for (const program_descriptor &program : installed) add_chain(entries, index, program);
    return entries;
}

bool of_checkfilemd5(const QString &as_fplx, const QString &as_filename, const QString &as_md5, bool ab_tip)
{
    QByteArray of_file, of_both;
    // The order matters, as the second digest is taken over the first. For "KJ" and a file digest
    // "AB12" the text hashed is "kjab12".
    const bool is_offered = of_get_md5(md5_of::file, as_filename, of_file)
                         && of_get_md5(md5_of::text, (as_fplx + of_file).toLower(), of_both)
                         && as_md5.compare(QLatin1String(of_both), Qt::CaseInsensitive) == 0;
    return accept_package(is_offered, ab_tip);
}

bool leaves_data_alone(const QString &as_filename, bool ab_tip)
{
    // "Database/x" and "disks" match, "database2/x" does not, since a slash or the end must
    // follow.
    static const QRegularExpression data(R"(\A((database|disks|office|backup)(/|\z)|ini/outside\.ini\z))",
                                         QRegularExpression::CaseInsensitiveOption);
    const std::optional<QStringList> names = archive::names_in(as_filename);
    // An archive whose names cannot be read is refused as well.
    return accept_package(names && names->filter(data).isEmpty(), ab_tip);
}
