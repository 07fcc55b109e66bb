#include "ftcommon/issuing/party_entry.h"

#include <gtest/gtest.h>

namespace {

const QString north = "北方物流 12010800000000X", steel = "上海钢铁厂 310108000000002", loaded = "来件公司 440108000000005";
const QString new_number = "#110108000000009";

party pair(const QString &text) { return {text.section(' ', 0, 0), text.section(' ', 1)}; }

/// What stands there after a clerk has entered these one after the other; "#" begins a number.
QString entered(const QString &before, const QStringList &texts)
{
    rt::store saved("d_datastore_nsrsbh");
    for (const auto &[one, initials] : {std::pair(north, "BFWL"), {steel, "SHGTC"}}) {
        const long row = saved.insert_row();
        saved.set(row, "nsrmc", pair(one).name);
        saved.set(row, "nsrsbh", pair(one).number);
        saved.set(row, "pyjm", initials);
    }
    party_entry entry;
    party now = pair(before);
    for (const QString &text : texts)
        now = text.startsWith('#') ? entry.with_number(now, text.mid(1), {&saved}) : entry.with_name(now, text, {&saved});
    return now.name + " " + now.number;
}

TEST(party_entry, a_name_and_its_number_never_come_apart)
{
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
        {"a new name has no number yet",              steel,  {"新公司"},                               "新公司 "},
        {"nor have initials that were left",          steel,  {"bfwl"},                                 "bfwl "},
        {"nor has an emptied field",                  steel,  {"", "新公司"},                           "新公司 "},
        {"nor does it take that of a party nobody saved", loaded, {"新公司"},                           "新公司 "},
        {"but the name may come second",              "",     {new_number, "新公司"},                   "新公司 110108000000009"},
        {"and another one over that has none",        "",     {"新公司", new_number, "别的公司"},       "别的公司 "},
        {"also with blanks around",                   loaded, {"来件公司 "},                            loaded},
        {"a saved number brings its name",            "",     {"#310108000000002"},                     steel},
        {"over another one too, with a small x",      steel,  {"#12010800000000x "},                    north},
        {"over initials",                             "",     {"bf", "#310108000000002"},               steel},
        {"over a name that came with the invoice",    loaded, {"#310108000000002"},                     steel},
        {"over a saved name that was typed",          "",     {"北方物流", "#310108000000002"},         steel},
        {"but not over a new one: they were renamed", steel,  {"上海特钢", "#310108000000002"},         "上海特钢 310108000000002"},
        {"a new number leaves the name alone",        steel,  {new_number},                             "上海钢铁厂 110108000000009"},
        {"until another name comes",                  steel,  {new_number, "新公司"},                   "新公司 "},
        {"an emptied number is nobody's",             steel,  {"#"},                                    "上海钢铁厂 "},
        {"nor does the old one, when the name is entered again", steel, {new_number, "上海钢铁厂 "},    "上海钢铁厂 110108000000009"},
        // clang-format on
    };
    for (const auto &[what, before, texts, after] : cases) EXPECT_EQ(entered(before, texts), after) << what;
}

TEST(party_entry, a_name_with_several_numbers_brings_none_that_may_be_the_wrong_one)
{
    const struct
    {
        const char *what;
        QStringList own, others; ///< a number and the day of its last use
        QString brought;
    } cases[] = {
        // clang-format off
        {"a customer got a new number",                     {"old 2026-06-01", "new 2026-12-01"}, {},                                 ""},
        {"or there are two branches",                       {"one 2026-12-01", "two 2026-06-01"}, {},                                 ""},
        {"one that was learned twice is one",               {"old 2026-06-01", "old 2026-12-01"}, {"old 2026-12-02"},                 "old"},
        {"he has used the new one in another role",         {"old 2026-06-01"},                   {"new 2026-12-01"},                 ""},
        {"on the same day",                                 {"old 2026-12-01"},                   {"new 2026-12-01"},                 ""},
        {"and the old one in this role since",              {"new 2026-12-01"},                   {"old 2026-06-01"},                 "new"},
        {"other roles know him alone",                      {},                                   {"old 2026-06-01"},                 "old"},
        {"other roles know two",                            {},                                   {"old 2026-06-01", "new 2026-12-01"}, ""},
        {"who stands on the invoice already is the one",    {"new "},                             {"old 2026-12-01"},                 "new"},
        // clang-format on
    };
    const auto fill = [](rt::store &list, const QStringList &entries) {
        for (const QString &entry : entries) {
            const long row = list.insert_row();
            list.set(row, "nsrmc", "北方物流");
            list.set(row, "nsrsbh", entry.section(' ', 0, 0));
            list.set(row, "syrq", rt::value(entry.section(' ', 1)).datetime());
        }
    };
    for (const auto &[what, own, others, brought] : cases) {
        rt::store first("d_datastore_nsrsbh"), second("d_datastore_nsrsbh");
        fill(first, own);
        fill(second, others);
        EXPECT_EQ(party_entry().with_name({"别的公司", "310108000000002"}, "北方物流", {&first, &second}).number, brought) << what;
    }
}

TEST(party_entry, of_two_names_for_one_number_the_one_that_stands_there_stays)
{
    rt::store saved("d_datastore_nsrsbh");
    for (const char *name : {"旧名", "新名"}) {
        const long row = saved.insert_row();
        saved.set(row, "nsrmc", name);
        saved.set(row, "nsrsbh", "310108000000002");
    }
    party_entry entry;
    EXPECT_EQ(entry.with_number({"新名", ""}, "310108000000002", {&saved}).name, "新名");
    EXPECT_EQ(entry.with_number({"", ""}, "310108000000002", {&saved}).name, "旧名");
    EXPECT_EQ(entry.with_number({"", ""}, "310108000000002", {&saved}, party {"新名", "310108000000002"}).name, "新名");
}

} // namespace
