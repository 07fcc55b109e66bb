/*
 * Reads an issuing program's XML description: each Data element carries a name and a value, and
 * known names fill the matching member. of_type finds the file by type code and falls back to an
 * empty descriptor, while read reports failure to its caller.
 */
#include "ftcommon/suite/program_descriptor.h"

#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/xml/nvo_xmlparser.h"
#include "runtime/core/files.h"

#include <QRegularExpression>

bool program_descriptor::is_type_code(const QString &text)
{
    // Ends in \z rather than $, which would also match before a final line break.
    static const QRegularExpression two_hex_digits("\\A[0-9A-Fa-f]{2}\\z");
    return two_hex_digits.match(text).hasMatch();
}

QString program_descriptor::file(const QString &type_code) { return ".\\ini\\vorn" + type_code + ".xml"; }

std::optional<program_descriptor> program_descriptor::read(const QString &file, bool tell)
{
    QString text;
    if (!nvo_common::of_readblobfile(file, text, tell)) return {};
    nvo_xmlparser document;
    document.loadxml(text);

    program_descriptor found;
    for (nvo_xmlparser *data = document.getelementnamed("Data"); data; data = document.getnextelement()) {
        const QString name = data->getattributevalue("name"), value = data->getattributevalue("value");
        if (name == "Fplx") found.fplx = value.toUpper();
        if (name == "AppName") found.appname = value;
        if (name == "Version") found.version = value;
        if (name == "Database") found.database = value;
        if (name == "Table") found.table = value;
        // Any other value leaves the command line, the member's default.
        if (name == "Argument" && value == "stdin") found.argument = rt::handed_on::standard_input;
        if (name == "ID") found.id = value;
    }
    return found;
}

program_descriptor program_descriptor::of_type(const QString &type_code)
{
    // Checked first so that a missing file brings no message; one that exists but cannot be read
    // does, as `tell` is true by default.
    if (!rt::file_exists(file(type_code))) return {};
    return read(file(type_code)).value_or(program_descriptor());
}
