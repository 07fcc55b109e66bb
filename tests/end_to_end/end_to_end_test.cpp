// December at a haulier's, with the real programs and by keyboard alone. The story stands at the end of the file.

#include "runtime/core/files.h"
#include "samples/sample_people.h"
#include "tests/end_to_end/installation.h"
#include "tests/freight/exported_sheet.h"
#include "tests/samples/agreement.h"

#include <QCoreApplication>

#include <linux/capability.h>
#include <sys/prctl.h>

namespace {

const sample_user &administrator = sample_users[0];
// Not taken from the sample users: the first chapter enters this account on the screen, and the
// later ones log in with it.
const sample_user clerk {"GAO", "Gao Yun", "gao24680", "2"};

// Titles of windows, and answers to boxes
const QString hub = "Quellon", client = "Quellon－－Fraxlin", updater = "Quellon", box = "提示信息";
const QString yes = "alt+y", no = "alt+n", ok = "Return";

/// Where an item stands: the menus to the right of the first one, and the items below its first one.
struct menu_item
{
    // Both count from 0, so {0, 0} is the first item of the first menu.
    int right, down;
};
// clang-format off
constexpr menu_item users            {2, 0}; // 用户管理
constexpr menu_item positive_invoice {1, 0}; // 正数发票开具
constexpr menu_item negative_invoice {1, 1}; // 负数发票开具
constexpr menu_item batch            {1, 3}; // 发票批量开具
constexpr menu_item void_issued      {1, 4}; // 已开具发票作废
constexpr menu_item query_by_day     {2, 1}; // 开具日期查询
constexpr menu_item consignees       {4, 0}; // 收货人信息
constexpr menu_item report_online    {6, 3}; // 网上抄报数据
// clang-format on

class haulier : public installation
{
protected:
    // --- What the hands do again and again

    void choose(const menu_item &item)
    {
        // The first Down only reaches the first item, hence one more than the count: {1, 4}
        // becomes one Right, five Downs and Return.
        screen.press("Alt_L" + QString(" Right").repeated(item.right) + QString(" Down").repeated(item.down + 1) + " Return");
    }

    /// One field after the other.
    void fill_in(const QStringList &texts)
    {
        for (const QString &text : texts) {
            // An empty text leaves the field as it is and only moves on.
            if (!text.isEmpty()) screen.type(text);
            screen.press("Tab");
        }
    }

    /// Takes the first entry that a field's list offers for these initials.
    void pick(const QString &initials)
    {
        // Leaves the focus in the field, so callers go on with Tab.
        screen.type(initials);
        screen.press("Down Return");
    }

    /// Presses the key, then one for each box that comes.
    void go_through(const QString &key, const QStringList &answers, const QString &back_in = client)
    {
        screen.press(key);
        answer_boxes(answers, back_in);
    }

    void answer_boxes(const QStringList &answers, const QString &back_in = client)
    {
        // The boxes share one title, so the answers must match them in number and order.
        for (const QString &answer : answers) {
            screen.wait_for(box);
            screen.press(answer);
        }
        // Empty where the program goes away, or where the caller waits for another title itself.
        if (!back_in.isEmpty()) screen.wait_for(back_in);
    }

    void name_file(const QString &title, const QString &file)
    {
        screen.wait_for(title);
        // Only types the name; the caller presses Return.
        screen.type(file);
    }

    void log_in(const sample_user &user)
    {
        start("derozaapp");
        screen.wait_for("derozaapp");
        // Selects what the field already holds, so that typing replaces it.
        screen.press("ctrl+a");
        fill_in({QString(user.id).toLower(), user.password});
        // The Tab after the password has moved the focus on to the button, which the space
        // presses.
        screen.press("space");
    }

    void leave(const QString &program)
    {
        // There is no title to come back to, as the window goes with the program.
        go_through("alt+F4", {yes}, {});
        wait_for_end_of(program);
    }

    // The greatest number is that of the latest issue. It is compared as text, which holds for
    // numbers of equal length.
    static QString last_number() { return in_database("SELECT max(jdhm) FROM t09fpmx").value(0); }
    static QStringList of_december(const QString &columns)
    {
        // The alias i lets the columns contain subqueries on the same invoice. Ordering by number
        // gives the order of issuing, on which the expected lists rely.
        return in_database("SELECT " + columns + " FROM t09fpmx i WHERE kprq >= '2013-12-01' ORDER BY jdhm");
    }

    // --- The chapters

    void administrator_adds_the_clerk()
    {
        log_in(administrator);
        screen.wait_for(hub);
        choose(users);
        screen.press("alt+i");
        screen.wait_for("用户信息");
        fill_in({clerk.id, clerk.name, clerk.password});
        go_through("alt+s", {yes, ok}, "用户信息");
        screen.press("alt+b");
        screen.wait_for(hub);
        leave("derozaapp");
    }

    void clerk_logs_in()
    {
        log_in(clerk);
        screen.wait_for("vorn09app");
        // The hub ends by itself once the client is up; only then is the PIN typed.
        wait_for_end_of("derozaapp");
        fill_in({sample_pin});
        screen.press("space");
        screen.wait_for(client);
        EXPECT_TRUE(screen.is_filled()) << "the client comes up small";
        for (const char *secret : {clerk.password, sample_pin}) expect_in_no_command_line(secret);
        EXPECT_FALSE(given_to_programs("environ").contains("QT_QPA_PLATFORM")) << "the hub chooses for what it starts";
    }

    /// Whoever logs in again finds the client that is open, on whatever workspace he is now.
    void clerk_logs_in_on_another_workspace()
    {
        screen.show_workspace(1);
        log_in(clerk);
        screen.wait_for(client);
        wait_for_end_of("derozaapp");
    }

    void clerk_saves_a_consignee()
    {
        choose(consignees);
        screen.wait_for("收货人信息");
        screen.press("alt+i");
        screen.wait_for("收货人信息");
        fill_in({"99", "Qinghe Trading"});
        screen.press("ctrl+a");
        // The initials are what is typed later to pick this consignee. The number is typed with a
        // small x, and the issued invoice must show a capital one.
        fill_in({"qht", "11010899300999x"});
        go_through("alt+s", {yes, ok}, "收货人信息");
        screen.press("alt+b");
        screen.wait_for("收货人信息");
        screen.press("alt+x");
        screen.wait_for(client);
    }

    void clerk_issues_by_hand_and_prints()
    {
        choose(positive_invoice);
        pick("qht"); // the new consignee
        screen.press("Tab Tab");
        pick("cpgt");                                              // the consignor
        screen.press("Tab Tab alt+Down Down Down Return Tab Tab"); // who is also the recipient
        // Eight fields in a row, of which only the route and the goods are filled.
        fill_in({"Beijing - Tianjin", "", "", "", "", "", "Steel coils", ""});
        pick("yf");
        screen.press("Tab");
        screen.type("5600");
        // Adds a second fee of 400 and sends more keys before the first box is answered. The
        // surplus alt+m, alt+d and alt+x must have no effect: just one invoice may result, and
        // alt+p below still needs the window.
        screen.press_ahead("alt+i z x f Down Return Tab 4 0 0 alt+m alt+m alt+d alt+x");
        answer_boxes({yes, ok});
        go_through("alt+p", {yes, ok, ok});
        screen.press("alt+x");

        // Fees are stored in ten-thousandths, so 56,000,000 reads 5600. The list of one string
        // also proves that a single invoice was issued.
        ASSERT_EQ(of_december("printf('%s|%s|%s|%s|%s|%s|%s|%s', shrmc, shrsbh, fhrmc, spfmc, dz, qtxm1, kpr, "
                              "(SELECT group_concat(xmmc || (sjje / 10000), ' ') FROM t09fpmxqtxm1 f WHERE f.jdhm = i.jdhm))"),
                  QStringList("Qinghe Trading|11010899300999X|澄珀钢铁集团有限公司|澄珀钢铁集团有限公司|Beijing - Tianjin|Steel coils|"
                              "Gao Yun|运费5600 装卸费400"));
        const QStringList pages = rt::files_in("print", "*.pdf");
        ASSERT_EQ(pages.size(), 1);
        const QString page = output_of("pdftotext", {"-layout", folder.filePath("print/" + pages[0]), "-"});
        // 5405.41 is the net amount, 6000 / 1.11, and 陆仟元整 is the total of 6000 in words.
        for (const QString &text : QStringList {last_number(), "Qinghe Trading", "澄珀钢铁集团有限公司", "运费", "5405.41", "陆仟元整"})
            EXPECT_TRUE(page.contains(text)) << text.toStdString() << " is missing on the page:\n" << page.toStdString();
    }

    /// Two of its six records are faulty.
    void clerk_issues_the_sample_file()
    {
        choose(batch);
        screen.press("alt+i");
        name_file("选择文件", "sample_batch.xml");
        go_through("Return", {});
        screen.press("alt+a");
        go_through("alt+m", {yes}, "发票批量开具清单");
        go_through("alt+b", {});
        screen.press("alt+x");
    }

    void clerk_voids(const QString &number)
    {
        choose(void_issued);
        // The same number as both bounds finds just this invoice.
        fill_in({"20131201", "20131231", "", "", number, number});
        screen.press("alt+q alt+a");
        go_through("alt+d", {yes, yes, ok});
        screen.press("alt+x");
    }

    void clerk_reverses(const QString &number)
    {
        choose(negative_invoice);
        fill_in({"1100131730"});
        // Selects what the number field holds, so that the given number replaces it.
        screen.press("ctrl+a");
        fill_in({number});
        screen.press("alt+q");
        go_through("alt+m", {yes, ok});
        screen.press("alt+x");
    }

    void clerk_finds_and_exports_the_month()
    {
        choose(query_by_day);
        fill_in({"20131201", "20131231"});
        screen.press("alt+q");
        // What comes next is the file dialog, and name_file waits for that.
        go_through("alt+s", {yes}, {});
        name_file("保存文件", "december");
        go_through("Return", {no});
        screen.press("alt+x");
    }

    void clerk_reports_online()
    {
        choose(report_online);
        go_through("alt+u", {yes, ok});
        go_through("alt+d", {yes, ok});
        screen.press("alt+x");
    }

    /// Which no program answers with a crash; that would stand in the log.
    void administrator_loses_the_display()
    {
        log_in(administrator);
        screen.wait_for(hub);
        // With the screen gone no further key can be sent, so this chapter must be the last.
        screen.end_display();
        wait_for_end_of("derozaapp", EXIT_FAILURE);
    }

    void updater_installs_the_package()
    {
        start("vornupdate");
        screen.wait_for(box); // shall it start the hub?
        screen.press(no);
        screen.wait_for(updater);
        // Closing brings no question here, so leave, which waits for a box, would not fit.
        screen.press("alt+F4");
        wait_for_end_of("vornupdate");
    }
};

} // namespace

TEST_F(haulier, works_through_a_month)
{
    // Read before the first December invoice, since afterwards the greatest number would be one of
    // December's.
    const QString of_november = in_database("SELECT max(jdhm) FROM t09fpmx WHERE fpbz = '0'").value(0);

    set_disks_to("2013-12-02");
    administrator_adds_the_clerk();
    clerk_logs_in();
    clerk_logs_in_on_another_workspace();
    clerk_saves_a_consignee();
    clerk_issues_by_hand_and_prints();

    set_disks_to("2013-12-16");
    clerk_issues_the_sample_file();
    // Voids the last invoice from the file, the fifth of the month, which stands below with flag 1
    // and 2640.
    clerk_voids(last_number());

    set_disks_to("2013-12-31");
    clerk_reverses(of_november);
    // The minus sign turns the November total into the negative one expected on the 31st.
    const QString refund = in_database("SELECT -jshj / 10000 FROM t09fpmx WHERE jdhm = '" + of_november + "'").value(0);
    EXPECT_EQ(of_december("printf('%s %s %d', strftime('%d', kprq), fpbz, jshj / 10000)"), // day, flag and total
              QStringList({"02 0 6000", "16 0 5670", "16 0 3780", "16 0 9823", "16 1 2640", "31 2 " + refund}));
    // The sixth invoice, at index 5, is the negative one and names the number that it reverses.
    EXPECT_EQ(of_december("tphm").value(5), of_november);

    clerk_finds_and_exports_the_month();
    const exported_sheet sheet("december.xlsx");
    EXPECT_EQ(sheet.texts_under("发票号码"), of_december("jdhm"));
    // Up to fifteen digits and no trailing zeros: 54,054,100 becomes 5405.41, as the sheet shows
    // it.
    EXPECT_EQ(sheet.texts_under("合计金额"), of_december("printf('%.15g', hjje / 10000.0)"));
    EXPECT_EQ(sheet.texts_under("发票标志"), QStringList({"正数发票", "正数发票", "正数发票", "正数发票", "作废发票", "负数发票"}));

    set_disks_to("2014-01-01");
    clerk_reports_online();
    leave("vorn09app");
    // Declared up to the end of December, the disk must have begun the period of January.
    EXPECT_EQ(on_disk("SELECT printf('%s %s %s', declared_to, period_from, deadline) FROM disk"),
              QStringList("20131231 20140101 20140215"));

    updater_installs_the_package();
    EXPECT_TRUE(rt::file_exists("vorn09/upgrade_note.txt"));
    EXPECT_TRUE(rt::read_file("ini/vorn09.xml").value_or("").contains("1.1.1"));

    expect_database_and_disk_to_agree();
    expect_office_to_agree();
    const QString invoices = "SELECT jdhm || fpbz || skm FROM t09fpmx ORDER BY jdhm";
    // Takes in all the invoices, so the backup must hold even the last one issued.
    EXPECT_EQ(lines_of("backup/backup.db", invoices), in_database(invoices));
    // Comes after the chapters that type these secrets, so that files written on the way are
    // searched too.
    for (const char *secret : {administrator.password, clerk.password, sample_pin}) expect_in_no_file(secret);

    administrator_loses_the_display();
}

int main(int argc, char **argv)
{
    // Child processes inherit the bounding set, so this must come before a program is started.
    prctl(PR_CAPBSET_DROP, CAP_SYS_TIME); // run as root, the programs could set the machine's clock
    QCoreApplication application(argc, argv);
    testing::InitGoogleTest(&argc, argv);
    return RUN_ALL_TESTS();
}
