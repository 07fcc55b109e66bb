#include "ftcommon/issuing/party_entry.h"

#include <gtest/gtest.h>

namespace {

const QString north = "北方物流 12010800000000X", steel = "上海钢铁厂 310108000000002", loaded = "来件公司 440108000000005";
const QString new_number = "#110108000000009";

party pair(const QString &text) { return {text.section(' ', 0, 0), text.section(' ', 1)}; }

/// A saved list of "name number initials".
struct saved_list_of : rt::store
{
    explicit saved_list_of(const QStringList &entries) : store("d_datastore_nsrsbh")
    {
        for (const QString &entry : entries) {
            const QStringList cells = entry.split(' ');
            const long row = insert_row();
            for (int i = 0; i < cells.size(); ++i) set(row, QStringList({"nsrmc", "nsrsbh", "pyjm"})[i], cells[i]);
        }
    }
};

/// What stands there after a clerk has entered these one after the other; "#" begins a number.
QString entered(const QString &before, const QStringList &texts, const known_parties &known)
{
    party_entry entry;
    party now = pair(before);
    for (const QString &text : texts)
        now = text.startsWith('#') ? entry.with_number(now, text.mid(1), known) : entry.with_name(now, text, known);
    return now.name + " " + now.number;
}

TEST(party_entry, a_name_and_its_number_never_come_apart)
{
    const saved_list_of consignees({north + " BFWL", steel + " SHGTC", "两号公司 510108000000001 LHGS", "旧名 520108000000001 JM"});
    const saved_list_of consignors({"两号公司 510108000000002 LHGS", "新名 520108000000001 XM", north});
    const QString of_two_names = "#520108000000001";
    const struct
    {
        const char *what;
        QString before;
        QStringList texts;
        QString after;
    } cases[] = {
        // clang-format off
        {"a saved name brings its number",            "",     {"北方物流"},                             north},
        {"over another one too",                      steel,  {"北方物流"},                             north},
        {"with what a paste has left at its ends",    steel,  {"\u200B北方物流\u00A0 "},                 north},
        {"and over a number typed before",            "",     {new_number, "北方物流"},                 north},
        {"not where there are two, in whatever list", "",     {"两号公司"},                             "两号公司 "},
        {"over another pair neither",                 steel,  {"两号公司"},                             "两号公司 "},
        {"though either of the two will do",          steel,  {"两号公司", "#510108000000002"},         "两号公司 510108000000002"},
        {"a new name has no number yet",              steel,  {"新公司"},                               "新公司 "},
        {"nor has a part of one",                     steel,  {"上海钢铁"},                             "上海钢铁 "},
        {"nor have initials that were left",          steel,  {"bfwl"},                                 "bfwl "},
        {"nor has an emptied field",                  steel,  {""},                                     " "},
        {"whatever follows",                          steel,  {"", "新公司"},                           "新公司 "},
        {"nor does it take that of a party nobody saved", loaded, {"新公司"},                           "新公司 "},
        {"but the name may come second",              "",     {new_number, "新公司"},                   "新公司 110108000000009"},
        {"and another one over that has none",        "",     {"新公司", new_number, "别的公司"},       "别的公司 "},
        {"the same name again changes nothing",       loaded, {"来件公司 "},                            loaded},
        {"nor does one with two numbers",     "两号公司 510108000000002", {"两号公司 "},                "两号公司 510108000000002"},
        {"a saved number brings its name",            "",     {"#310108000000002"},                     steel},
        {"over another one too, with a small x",      steel,  {"#12010800000000x "},                    north},
        {"over initials",                             "",     {"bf", "#310108000000002"},               steel},
        {"over a saved name that was typed",          "",     {"北方物流", "#310108000000002"},         steel},
        {"but not over a new one: they were renamed", steel,  {"上海特钢", "#310108000000002"},         "上海特钢 310108000000002"},
        {"however often it is corrected",             steel,  {"上海特钢", new_number, "#310108000000002"}, "上海特钢 310108000000002"},
        {"over a complete pair that came with the invoice", loaded, {"#310108000000002"},               steel},
        {"unless it is his own",      "上海特钢 12010800000000X", {"#12010800000000x "},                    "上海特钢 12010800000000x"},
        {"also after a slip",         "上海特钢 12010800000000X", {"#1201", "#12010800000000X"},           "上海特钢 12010800000000X"},
        {"a slip on the way included",                loaded, {"#31010800000000", "#310108000000002"},  steel},
        {"or after its number was taken away",        loaded, {"#", "#310108000000002"},                steel},
        {"but not over a name whose number was missing", "来件公司 ", {"#310108000000002"},             "来件公司 310108000000002"},
        {"or had lost a digit",           "来件公司 4401080000000", {"#310108000000002"},               "来件公司 310108000000002"},
        {"a slip on the way included",  "来件公司 ", {"#12010800000000X", "#310108000000002"},          "来件公司 310108000000002"},
        {"a saved one gives way there, too",          "北方物流 12", {"#310108000000002"},              steel},
        {"a number with two names brings neither",    "",     {of_two_names},                           " 520108000000001"},
        {"over another pair neither",                 steel,  {of_two_names},                           " 520108000000001"},
        {"until one of them is entered",              steel,  {of_two_names, "新名"},                   "新名 520108000000001"},
        {"or when one stands there",                  "",     {"新名", "#", of_two_names},              "新名 520108000000001"},
        {"or a new one",                              "",     {"新公司", of_two_names},                 "新公司 520108000000001"},
        {"a new number leaves the name alone",        steel,  {new_number},                             "上海钢铁厂 110108000000009"},
        {"until another name comes",                  steel,  {new_number, "新公司"},                   "新公司 "},
        {"an emptied number is nobody's",             steel,  {"#"},                                    "上海钢铁厂 "},
        {"nor does the old one come back, when the name is entered again", steel, {new_number, "上海钢铁厂 "}, "上海钢铁厂 110108000000009"},
        // clang-format on
    };
    for (const auto &[what, before, texts, after] : cases) EXPECT_EQ(entered(before, texts, {{&consignees, &consignors}}), after) << what;
}

TEST(party_entry, who_stands_on_the_invoice_already_is_certain)
{
    const saved_list_of saved({steel + " SHGTC", "上海钢铁厂 310108000000003 SHGTC", "旧名 310108000000009 JM"});
    const saved_list_of on_invoice({"上海钢铁厂 310108000000009"}), twice({"上海钢铁厂 310108000000002", "上海钢铁厂 310108000000009"});
    EXPECT_EQ(entered("", {"上海钢铁厂"}, {{&saved}, &on_invoice}), "上海钢铁厂 310108000000009");
    EXPECT_EQ(entered("", {"#310108000000009"}, {{&saved}, &on_invoice}), "上海钢铁厂 310108000000009");
    EXPECT_EQ(entered("", {"上海钢铁厂"}, {{&saved}, &twice}), "上海钢铁厂 ") << "unless there are two of him";
    EXPECT_EQ(entered("", {"旧名"}, {{&saved}, &on_invoice}), "旧名 310108000000009") << "any other one is looked up";
}

} // namespace
