/*
 * Tests the window where an operator edits his own record, the window that sets the computer's
 * clock, and the printer functions. The operator tests change the table behind an open form and
 * then compare table and gs_ globals with what was typed. The clock tests put a clock of their own
 * between the program and the test's clock, so that they can play both passing time and a refused
 * setting. Messages, questions and child windows are announced before the action that raises them,
 * because they are answered while it runs.
 */
#include "tests/freight/issuing_client.h"

#include "ftadmin/w_xtgl_czy.h"
#include "ftadmin/w_xtgl_czy_sfyz.h"
#include "ftadmin/w_xtgl_rqsj.h"
#include "ftcommon/print/nvo_printer.h"
#include "runtime/grid/printing.h"
#include "runtime/windows/keys.h"

#include <QFileInfo>
#include <QProcess>

using namespace rt::testing;
using rt::sqlca;

namespace {

// --- The operator's record

class own_record : public local_database
{
protected:
    own_record()
    {
        change("yhlx = '2', isenter = '1', fpsyzs = 5, bssyts = 5, isidkl = '10'");
        gs_yhid = "OP1";
        gs_yhkl = "Secret1";
        gs_isenter = "1";
    }

    // There is no WHERE, so the assignments hit the whole table. The queries below have none
    // either: the tests count on a single operator row.
    static void change(const QString &assignments) { EXPECT_TRUE(sqlca.finish(sqlca.execute("UPDATE tskyhxx SET " + assignments))); }

    static w_xtgl_czy &opened()
    {
        rt::open_window("w_xtgl_czy");
        settle();
        return *rt::instance<w_xtgl_czy>();
    }

    /// Types each password into the identity check; whether the form is free then.
    static bool unlock(w_xtgl_czy &form, const QStringList &passwords)
    {
        expect_window<w_xtgl_czy_sfyz>("w_xtgl_czy_sfyz", [&](w_xtgl_czy_sfyz &check) {
            for (const QString &password : passwords) {
                // Compares addresses, not texts: the loop variable refers to the list element
                // itself, so a later entry with the same text still counts as later. The message
                // must be hidden before the first try and shown after each failure.
                EXPECT_EQ(check.st_msg.is_visible(), &password != &passwords.first());
                type(password);
                press("Alt+O");
            }
        });
        click(form.cb_modify);
        return form.dw_show.is_enabled();
    }
};

TEST_F(own_record, takes_a_new_password_after_the_identity_check)
{
    w_xtgl_czy &form = opened();
    EXPECT_TRUE(form.cb_exit.has_focus());
    EXPECT_FALSE(unlock(form, {"secret1", "Secret1 ", "x"}));
    ASSERT_TRUE(unlock(form, {"x", "y", "Secret1"}));
    EXPECT_FALSE(form.cb_modify.is_enabled() || form.cb_save.is_enabled());
    change("isidkl = '11', bssyts = 9");

    // Enter moves on to the password field, so the text becomes the new password and not the name.
    press(rt::key_enter);
    type("口令 2");
    expect_question("数据已被修改，是否保存？", rt::answer::yes);
    expect_message("数据保存成功！");
    click(form.cb_exit);

    QString password, flags;
    int days = 0;
    EXPECT_TRUE(sqlca.select("SELECT yhkl, isidkl, bssyts FROM tskyhxx").into(password, flags, days));
    EXPECT_TRUE(nvo_cipher().of_cipher_des(password));
    EXPECT_EQ(password, "口令 2");
    // Flags and days are joined: 10 followed by 9. The 9 shows that the save did not write back
    // the 5 it had read, and the second flag went from 1 to 0 with the new password.
    EXPECT_EQ(flags + QString::number(days), "109") << "what the hub wrote meanwhile stays, but the new password is not remembered";
    EXPECT_TRUE(unlock(opened(), {"Secret1", "口令 2"}));
}

TEST_F(own_record, opens_with_the_password_that_the_login_takes)
{
    // Takes a copy, because the encryption overwrites its argument.
    const auto set_password = [](QString password) {
        EXPECT_TRUE(nvo_cipher().of_cipher_enc(password));
        change("yhkl = '" + password + "'");
    };
    w_xtgl_czy &form = opened();
    // Changed after the form was opened, so the check has to read the password when it is asked
    // for; what gs_yhkl holds is out of date too.
    set_password("Secret02");
    EXPECT_FALSE(unlock(form, {"Secret1", "Secret1", "Secret1"})) << "an administrator has changed it";
    ASSERT_TRUE(unlock(form, {"Secret02 and what does not fit"}));
    type("赵六");
    expect_question("是否保存数据？", rt::answer::yes);
    expect_message("数据保存成功！");
    click(form.cb_save);
    EXPECT_EQ(gs_yhmc + gs_yhkl, "赵六Secret02");
}

TEST_F(own_record, keeps_who_was_locked_out_meanwhile_from_a_password_of_his_own)
{
    w_xtgl_czy &form = opened();
    ASSERT_TRUE(unlock(form, {"Secret1"}));
    // The doubled quote is SQL for a single one. The change comes after the identity check was
    // passed, which leaves the save as the last place to notice it.
    change("yhkl = 'the administrator''s'");
    form.dw_show.set_focus_at(1, "yhkl");
    type("mine");
    expect_question("是否保存数据？", rt::answer::yes);
    expect_message("口令已被他人更改，数据保存失败！", "出错信息");
    click(form.cb_save);
    QString password;
    EXPECT_TRUE(sqlca.select("SELECT yhkl FROM tskyhxx").into(password));
    EXPECT_EQ(password, "the administrator's");
}

TEST_F(own_record, says_that_the_password_cannot_be_read)
{
    w_xtgl_czy &form = opened();
    EXPECT_TRUE(sqlca.finish(sqlca.execute("ALTER TABLE tskyhxx RENAME TO lost")));
    expect_window<w_xtgl_czy_sfyz>("w_xtgl_czy_sfyz", [](w_xtgl_czy_sfyz &check) {
        expect_message("读取数据失败！", "错误信息");
        type("Secret1");
        press("Alt+O");
        // A password that could not be read does not make the entry a wrong one, so the message
        // for wrong entries stays hidden.
        EXPECT_FALSE(check.st_msg.is_visible());
        click(check.cb_cancel);
    });
    click(form.cb_modify);
}

TEST_F(own_record, stays_open_and_changed_when_it_cannot_be_saved)
{
    w_xtgl_czy &form = opened();
    ASSERT_TRUE(unlock(form, {"Secret1"}));
    gs_yhmc = "王五";
    type("赵六");
    // With the row gone there is nothing for the save to change, and that has to count as a
    // failure: the globals keep their values and the form its changes.
    EXPECT_TRUE(sqlca.finish(sqlca.execute("DELETE FROM tskyhxx")));
    expect_question("数据已被修改，是否保存？", rt::answer::yes);
    expect_message("数据保存失败！", "出错信息");
    EXPECT_FALSE(form.close_window());
    EXPECT_EQ(gs_yhmc, "王五");
    expect_question("数据已被修改，是否保存？", rt::answer::no);
    EXPECT_TRUE(form.close_window());
}

TEST_F(own_record, cannot_be_changed_when_it_was_not_read)
{
    // The first damage leaves text that cannot be decrypted, the second leaves no row for OP1.
    // They add up, as nothing is put back between the rounds.
    for (const char *damage : {"yhkl = 'no cipher text'", "yhid = 'OTHER'"}) {
        change(damage);
        expect_message("读取数据失败！", "错误信息");
        w_xtgl_czy &form = opened();
        EXPECT_FALSE(form.cb_modify.is_enabled() || form.cb_save.is_enabled() || form.dw_show.is_enabled());
        click(form.cb_exit);
    }
}

// --- The clocks

/// Stands in front of the test's clock, and like it never reaches the machine's.
class guarded_clock : public rt::clock
{
public:
    guarded_clock() { rt::use_clock(this); }
    ~guarded_clock() override { rt::use_clock(&driven_); }

    QDateTime now() const override { return driven_.now(); }
    qint64 monotonic_ms() const override { return driven_.monotonic_ms(); }
    void sleep_ms(qint64 duration) override { driven_.sleep_ms(duration); }
    // The order matters: a forbidden setting returns false before driven_ is asked to change
    // anything.
    bool set(const QDateTime &moment) override { return may_be_set && &driven_ != &rt::system_clock() && driven_.set(moment); }

    bool may_be_set = true;

private:
    // Initialised before the constructor's body runs, so it refers to the clock that was current
    // until then. Taken after use_clock(this), it would refer to this object and its calls would
    // recurse without end.
    rt::clock &driven_ = rt::current_clock();
};

/// The computer has 20 May 2013, 10:30; the disk is two seconds before the new year.
class clocks : public issuing_client
{
protected:
    w_xtgl_rqsj &opened(const QByteArray &disk_clock = "20121231235958")
    {
        switchboard::answer("GetClock", {0, disk_clock});
        rt::open_window("w_xtgl_rqsj");
        settle();
        return *rt::instance<w_xtgl_rqsj>();
    }

    static QString shown(const uo_calendar &calendar) { return calendar.sle_date.text() + calendar.sle_time.text(); }
    static QString entered(const w_xtgl_rqsj &window) { return window.em_date.text() + window.em_time.text(); }

    guarded_clock computer;
};

TEST_F(clocks, both_run_by_the_time_that_has_really_passed)
{
    w_xtgl_rqsj &window = opened();
    pass(2);
    EXPECT_EQ(shown(window.uo_skp), "2013年01月01日00:00:00");
    EXPECT_EQ(window.uo_skp.dw_cal.object("st_month").text(), "January 2013");
    // Weeks begin on Sunday: 1 January 2013 is a Tuesday and stands in the third cell.
    EXPECT_EQ(window.uo_skp.dw_cal.text(1, "cell3"), "1");
    click(window.uo_skp.dw_cal, 1, "cell10");
    EXPECT_EQ(window.uo_skp.sle_date.text(), "2013年01月01日") << "it only tells the time";

    computer.sleep_ms(89000); // no tick comes meanwhile
    pass(1);
    // 2 + 89 + 1 = 92 seconds after 23:59:58 is 00:01:30, although the last 90 of them brought a
    // single tick. Adding one second per tick would fall behind.
    EXPECT_EQ(shown(window.uo_skp), "2013年01月01日00:01:30");
    EXPECT_EQ(shown(window.uo_computer), "2013年05月20日10:31:32");
    EXPECT_EQ(entered(window), shown(window.uo_computer));
    EXPECT_FALSE(window.cb_app_manual.is_enabled());

    click(window.cb_app_auto);
    EXPECT_EQ(rt::now(), QDateTime(QDate(2013, 1, 1), QTime(0, 1, 30)));
    pass(1);
    EXPECT_EQ(shown(window.uo_computer), shown(window.uo_skp));
}

TEST_F(clocks, the_hands_go_all_round_the_face)
{
    uo_calendar &clock = opened().uo_computer;
    // Gives the hour, minute and second hands as offsets from the centre, x to the right and y
    // downwards, so a hand that points up has a negative height.
    const auto ends = [&](const QTime &time) {
        clock.set_time(time);
        QStringList all;
        for (const rt::line *hand : {&clock.ln_3, &clock.ln_2, &clock.ln_1})
            all << QString("%1,%2").arg(hand->where().width).arg(hand->where().height);
        return all.join(' ');
    };
    EXPECT_EQ(ends({12, 0, 15}), "0,-150 0,-200 250,0");
    EXPECT_EQ(ends({21, 30, 45}), "-145,-39 0,200 -250,0");
    // The hour hand moves with the minutes but not the seconds: 5.75 times 30 is 172.5 degrees,
    // which gives 20,149 at length 150; counting the 30 seconds would give 19 for x.
    EXPECT_EQ(ends({5, 45, 30}), "20,149 -200,0 0,250");
}

TEST_F(clocks, a_pasted_date_is_not_overwritten_by_the_running_clock)
{
    w_xtgl_rqsj &window = opened();
    window.em_date.set_focus();
    window.em_date.select_text();
    paste("2012-02-29");
    pass(2);
    EXPECT_EQ(window.em_date.text(), "2012年02月29日");
    EXPECT_TRUE(window.cb_app_manual.is_enabled());
}

TEST_F(clocks, the_computer_is_set_by_hand_or_says_that_it_cannot)
{
    w_xtgl_rqsj &window = opened("no clock");
    EXPECT_TRUE(window.st_show.is_visible());
    EXPECT_FALSE(window.cb_app_auto.is_enabled() || window.uo_skp.ln_1.is_visible());
    // Takes 1 + 1 + 2 = 4 seconds, so the clock ticks before, between and after the entries and
    // would overwrite them if it could. That is why the fields later fall back to 10:30:04.
    const auto enter = [&](const QString &date, const QString &time) {
        window.em_date.set_focus();
        pass(1);
        type(date);
        press(rt::key_enter);
        pass(1);
        type(time);
        pass(2);
    };

    computer.may_be_set = false;
    enter("20120229", "070809");
    EXPECT_EQ(entered(window), "2012年02月29日07:08:09");
    expect_message("修改计算机的日期和时间失败！", "出错信息");
    press(rt::key_enter);
    EXPECT_EQ(entered(window), "2013年05月20日10:30:04");

    computer.may_be_set = true;
    // The clock would accept a setting now, so these refusals come from the program's own checks:
    // a time that is not whole, 25:61:00, and 31 June.
    for (const auto &[date, time] : {std::pair("20120229", "07"), {"20120229", "256100"}, {"20120631", "070809"}}) {
        enter(date, time);
        expect_message("修改计算机的日期和时间失败！");
        click(window.cb_app_manual);
        EXPECT_EQ(rt::today(), QDate(2013, 5, 20)) << date << " " << time;
    }
    enter("201206", "103000");
    click(window.cb_app_manual);
    EXPECT_EQ(rt::now(), QDateTime(QDate(2013, 5, 20), QTime(10, 30))) << "a date that is not whole is today's";
    enter("20120229", "070809");
    click(window.cb_app_manual);
    EXPECT_FALSE(window.cb_app_manual.is_enabled());
    pass(1);
    EXPECT_EQ(entered(window), "2012年02月29日07:08:10");
}

TEST_F(clocks, a_date_is_picked_by_mouse_and_keyboard)
{
    w_xtgl_rqsj &window = opened();
    uo_calendar &picker = window.uo_modification;
    click(window.pb_ddlb);
    click(picker.pb_ddlb);
    EXPECT_FALSE(picker.is_visible() || window.cb_app_manual.is_enabled()) << "the same day is no change";

    click(window.pb_ddlb);
    press(rt::key_left, rt::with_control);
    press(rt::key_page_up, rt::with_control);
    press(rt::key_right);
    // The keys have led from May to March, which begins on a Friday in cell6, so cell36 is the
    // 31st. cell1 is blank there, and a double click on it must not change the date.
    click(picker.dw_cal, 1, "cell36");
    doubleclick(picker.dw_cal, 1, "cell1");
    EXPECT_EQ(picker.sle_date.text(), "2013年03月31日");
    click(picker.pb_prev);
    EXPECT_EQ(picker.sle_date.text(), "2013年02月01日");
    click(picker.pb_next);
    // This is 5 March. Ctrl+Down leads to April, which begins on a Monday in cell2, so cell16 is
    // the 15th.
    click(picker.dw_cal, 1, "cell10");
    press(rt::key_down, rt::with_control);
    doubleclick(picker.dw_cal, 1, "cell16");
    pass(2);
    EXPECT_EQ(window.em_date.text(), "2013年04月15日");
    EXPECT_TRUE(window.pb_ddlb.is_visible() && window.cb_app_manual.is_enabled() && !picker.is_visible());

    picker.init_date({2012, 1, 31});
    picker.draw_month(2012, uo_calendar::get_month_number("Feb"));
    EXPECT_EQ(picker.dw_cal.text(1, "cell32"), "29");
    EXPECT_TRUE(uo_calendar::get_month_string(13).isEmpty());
}

// --- Printers

TEST(printer_service, reads_and_sets_the_paper_of_later_prints)
{
    const session test;
    const QString name = "PRINT_TO", folder = test.folder() + "/print";
    qputenv("PRINT_TO", folder.toUtf8());
    QStringList printers {"first", "second"};
    EXPECT_EQ(nvo_printer::of_getprinterlist(printers), 1);
    // The one printer replaces the first entry; a longer list keeps the rest as it came in.
    EXPECT_EQ(printers, QStringList({name, "second"}));
    EXPECT_EQ(nvo_printer::of_getpbprinter() + nvo_printer::of_getportname(name), name + folder);
    EXPECT_EQ(nvo_printer::of_getattribute(name), 0x45);
    EXPECT_EQ(nvo_printer::of_getstatus(name), 0);

    const auto paper = [](const QString &printer) {
        // The sevens show whether a failed call has left its arguments alone.
        int code = 7, width = 7, height = 7;
        const int result = nvo_printer::of_getpapersize(printer, code, width, height);
        return QString("%1: %2 %3x%4").arg(result).arg(code).arg(width).arg(height);
    };
    EXPECT_EQ(nvo_printer::of_setpapersize(name, nvo_printer::dmpaper_user, 2410, 1778), 1);
    EXPECT_EQ(nvo_printer::of_setpapersize(name, 68, 0, 0), -1);
    EXPECT_EQ(paper(name), "1: 256 2410x1778");

    rt::value orientation = int(nvo_printer::dmorient_landscape);
    int unused = 0;
    EXPECT_EQ(nvo_printer::of_setpapersize(name, nvo_printer::dmpaper_a5, 0, 0), 1);
    EXPECT_EQ(nvo_printer::of_printer(name, nvo_printer::write_orientation, orientation, unused, unused, unused), 1);
    EXPECT_EQ(rt::print(rt::store("d_qdgl_fplycybb_dyyl"), "page"), 1);
    EXPECT_EQ(QFileInfo(folder).permissions() & (QFile::ReadOther | QFile::ExeOther), 0) << "it may hold invoices";
    QProcess reader;
    reader.start("pdfinfo", {folder + "/page.pdf"});
    // pdfinfo measures in points: A5 is 148 by 210 mm, about 420 by 595, so 595 x 420 proves both
    // paper and orientation. The tool has to be installed, or the wait fails.
    EXPECT_TRUE(reader.waitForFinished() && reader.readAll().contains("595 x 420"));
    EXPECT_TRUE(rt::set_printer_page(name, {.paper = nvo_printer::dmpaper_a4}));

    EXPECT_EQ(paper("nowhere"), "-1: 7 7x7");
    EXPECT_EQ(nvo_printer::of_getdrivername("nowhere"), "");
    EXPECT_EQ(nvo_printer::of_getstatus("nowhere") + nvo_printer::of_setdefault("nowhere"), -2);

    expect_question("", rt::answer::no);
    EXPECT_EQ(nvo_printer::of_printsetup(), -1);
}

} // namespace
