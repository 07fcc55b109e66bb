/*
 * Checks that a list saved as a spreadsheet shows words in place of state codes.
 */
#include "ftcontrols/uo_controls.h"
#include "tests/freight/exported_sheet.h"

TEST(hub_spreadsheet, states_stand_in_words)
{
    const rt::testing::session running;
    rt::definition states;
    std::vector<rt::list_column> shown;
    for (const char *name : {"fpbz", "rzzt", "tjbz", "fwzt", "htzt", "yhlx"}) {
        states.columns.push_back(rt::text_column(name, 1, "1"));
        shown.push_back({name, name, 350});
    }
    rt::lay_out_list(states, shown);
    rt::store list(states);
    // The new row takes the initial value "1" in every column. Only yhlx is exported as that bare
    // code.
    list.insert_row();

    expect_export("report/状态.xlsx");
    uo_commandbutton::of_saveexcel(list, {}, {});
    EXPECT_EQ(exported_sheet("report/状态.xlsx").line(2), "作废发票|已认证|已提交|未销售|作废|1");
}
