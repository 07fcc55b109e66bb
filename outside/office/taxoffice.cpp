// The tax office at the command line, for developers, tests and demonstrations.

#include "outside/office/tax_office.h"
#include "runtime/core/decimal.h"
#include "runtime/core/files.h"
#include "runtime/core/text.h"

#include <QCoreApplication>
#include <QFileInfo>

#include <cstdio>

namespace {

struct wrong_usage
{
};

/// What a command was given: its operands in order, and its options with their values.
struct given
{
    QStringList operands;
    QMap<QString, QStringList> options;

    bool has(const QString &option) const { return options.contains(option); }
    QString value(const QString &option, const QString &otherwise = {}) const { return has(option) ? options[option].first() : otherwise; }
};

struct command
{
    QString usage; ///< name, operands ("DISK..." takes several), then the options with their values
    std::function<void(tax_office &, const given &)> run;
};

void print(const QString &line) { std::puts(line.toUtf8().constData()); }
void print(const QStringList &lines)
{
    for (const QString &line : lines) print(line);
}

int number_in(const QString &text)
{
    bool is_number = false;
    const int number = text.toInt(&is_number);
    if (!is_number) throw wrong_usage();
    return number;
}

/// Yuan into hundredths.
qint64 amount_in(const QString &yuan)
{
    constexpr rt::decimal most_yuan = 0xFFFF'FFFF'FFFF / 100; // that a disk can tell
    if (!rt::is_number(yuan)) throw wrong_usage();
    const rt::decimal amount = rt::decimal::parse(yuan);
    if (amount < 0 || amount > most_yuan) throw tax_office::refusal {"a limit lies between 0 and " + most_yuan.to_string()};
    return (amount.rounded(4) * 100).to_integer();
}

tax_office::limits_of_disk limits_in(const QStringList &amounts)
{
    return {.single = amount_in(amounts[0]), .positive = amount_in(amounts[1]), .negative = amount_in(amounts[2])};
}

void print_new(const tax_office::disk_pair &made, bool with_transfer)
{
    print(made.tax_control);
    if (with_transfer) print(made.transfer);
}

void create(tax_office &office, const given &given)
{
    tax_office::new_disk wanted {.taxpayer = given.operands[0], .name = given.operands[1]};
    wanted.number = given.value("number");
    if (given.has("office")) wanted.office_code = given.options["office"][0], wanted.office_name = given.options["office"][1];
    wanted.pin = given.value("pin", wanted.pin);
    if (given.has("limits")) wanted.limits = limits_in(given.options["limits"]);
    wanted.rates = given.value("rates", wanted.rates);
    wanted.kinds = given.value("kinds", wanted.kinds);
    wanted.clock = given.value("clock", wanted.clock);
    const auto made = office.create(wanted);
    print_new(made, made.transfer_is_new);
}

void limits(tax_office &office, const given &given)
{
    QMap<QString, QString> others;
    if (given.has("deadline")) others["deadline"] = given.value("deadline");
    if (given.has("red-days")) others["red_days"] = QString::number(number_in(given.value("red-days")));
    if (given.has("flags")) others["flags"] = QString::number(number_in(given.value("flags")));
    office.limits(given.operands[0], limits_in(given.operands.mid(1)), others);
}

void notice(tax_office &office, const given &given)
{
    const auto body = rt::read_file(QFileInfo(given.operands[1]).absoluteFilePath());
    if (!body) throw tax_office::refusal {"the file can't be read: " + given.operands[1]};
    print(office.notice({given.operands[0], QString::fromUtf8(*body), given.has("must-read"), given.value("taxpayer")}));
}

void set(tax_office &office, const given &given)
{
    QMap<QString, QString> values;
    for (const QString &assignment : given.operands.mid(1)) {
        const auto equals = assignment.indexOf('=');
        if (equals < 1) throw wrong_usage();
        values[assignment.left(equals)] = assignment.mid(equals + 1);
    }
    office.set(given.operands[0], values);
}

const std::vector<command> commands = {
    {"demo", [](auto &office, auto &) { print_new(office.demo(), true); }},
    {"create TAXPAYER NAME --number NUMBER --office CODE NAME --pin PIN --limits SINGLE POSITIVE NEGATIVE "
     "--rates LIST --kinds LIST --clock TIME",
     create},
    {"plug NUMBER", [](auto &office, auto &given) { office.plug(given.operands[0]); }},
    {"unplug NUMBER", [](auto &office, auto &given) { office.unplug(given.operands[0]); }},
    {"sell DISK CODE FIRST COUNT --buyer NAME",
     [](auto &office, auto &given) {
         const QStringList &of = given.operands;
         office.sell({of[0], of[1], of[2], number_in(of[3]), given.value("buyer")});
     }},
    {"limits DISK SINGLE POSITIVE NEGATIVE --deadline DAY --red-days N --flags N", limits},
    {"load DISK", [](auto &office, auto &given) { office.load(given.operands[0]); }},
    {"fetch TRANSFER", [](auto &office, auto &given) { print(office.fetch(given.operands[0])); }},
    {"reply TRANSFER", [](auto &office, auto &given) { office.reply(given.operands[0]); }},
    {"reopen DISK DAY", [](auto &office, auto &given) { office.reopen(given.operands[0], given.operands[1]); }},
    {"clock DISK... TIME --still",
     [](auto &office, auto &given) {
         office.clock(given.operands.mid(0, given.operands.size() - 1), given.operands.last(), given.has("still"));
     }},
    {"notice TITLE FILE --must-read --taxpayer NUMBER", notice},
    {"purge DISK DAY", [](auto &office, auto &given) { office.purge(given.operands[0], given.operands[1]); }},
    {"set DISK COLUMN=VALUE...", set},
    {"show NUMBER", [](auto &office, auto &given) { print(office.show(given.operands[0])); }},
};

/// Reads the words that follow the command's name as its usage says.
given read(const QString &usage, const QStringList &words)
{
    const QStringList parts = usage.split(' ').mid(1);
    const auto first_option = std::find_if(parts.begin(), parts.end(), [](const QString &part) { return part.startsWith("--"); });
    const auto wanted = first_option - parts.begin();
    const bool takes_more = usage.contains("...");

    given found;
    for (qsizetype i = 0; i < words.size(); ++i) {
        if (!words[i].startsWith("--")) {
            found.operands << words[i];
            continue;
        }
        auto value = std::find(first_option, parts.end(), words[i]);
        if (value == parts.end()) throw wrong_usage();
        QStringList &values = found.options[words[i].mid(2)];
        while (++value != parts.end() && !value->startsWith("--")) {
            if (++i == words.size()) throw wrong_usage();
            values << words[i];
        }
    }
    const bool enough = takes_more ? found.operands.size() >= wanted : found.operands.size() == wanted;
    if (!enough) throw wrong_usage();
    return found;
}

int fail(int code, const QString &reason)
{
    std::fputs((reason + "\n").toUtf8().constData(), stderr);
    return code;
}

int show_usage()
{
    QStringList lines = {"usage:"};
    for (const command &known : commands) lines << "  taxoffice " + known.usage;
    return fail(2, lines.join('\n'));
}

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QStringList words = application.arguments().mid(1);
    const auto is_named = [&](const command &known) { return !words.isEmpty() && known.usage.split(' ').first() == words.first(); };
    const auto asked = std::find_if(commands.begin(), commands.end(), is_named);
    if (asked == commands.end()) return show_usage();

    try {
        const given given = read(asked->usage, words.mid(1));
        tax_office office;
        asked->run(office, given);
        return 0;
    } catch (const wrong_usage &) {
        return fail(2, "usage: taxoffice " + asked->usage);
    } catch (const tax_office::refusal &refused) {
        return fail(1, refused.reason);
    } catch (const device::ledger::failure &failure) {
        return fail(1, failure.text);
    }
}
