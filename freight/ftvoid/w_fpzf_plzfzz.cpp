/*
 * Voids a run of blank invoices, from the next number on the disk up to one that the operator
 * types. The end is checked, the range is shown with its count and confirmed, and then the numbers
 * are voided one by one, each read from the disk anew. The loop takes the code and the start from
 * the window's fields, so these must not be refreshed while it runs.
 */
#include "ftvoid/w_fpzf_plzfzz.h"

#include "ftcommon/disk/invoice_sections.h"
#include "ftcommon/helpers/nvo_common.h"
#include "ftcommon/helpers/please_wait.h"
#include "ftcommon/issuing/issuing_period.h"
#include "ftvoid/void_results.h"
#include "globals.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_fpzf_plzfzz> registration("w_fpzf_plzfzz");

w_fpzf_plzfzz::w_fpzf_plzfzz() : w_ancestor("w_fpzf_plzfzz", "空白发票批量作废", {1719, 996})
{
    // clang-format off
    open            += [this] { post([this] { ue_open(); }); };
    cb_zf.clicked   += [this] { void_range(); };
    cb_exit.clicked += [this] { close_window(); };
    // clang-format on
}

void w_fpzf_plzfzz::ue_open()
{
    const rt::wait_pointer wait;
    // The disk is asked for a number only when issuing may begin.
    if (!may_begin_issuing() || !show_next_blank()) {
        close_window();
        return;
    }
    iuo_skpxx.warn_of_few_blanks();
    // One # for each digit: with a length of 8 the mask is ########.
    em_fpzzhm.set_mask(rt::mask_kind::digits, QString(gi_len_jdhm, '#'));
    em_fpzzhm.set_focus();
}

/// False when there is none, of which the operator has been told.
bool w_fpzf_plzfzz::show_next_blank()
{
    QString code, number, failure;
    if (!iuo_skpxx.of_read_skp_fphm(true, code, number, true, failure)) return false;
    if (code != st_fpdm.text()) em_fpzzhm.set_text({}); // it was meant for the other code
    st_fpdm.set_text(code);
    st_fpqshm.set_text(number);
    return true;
}

void w_fpzf_plzfzz::void_range()
{
    // Reads the disk again, as the number shown may have been used since.
    if (!show_next_blank()) return;
    const std::optional<QString> last = end_number_passes() ? confirmed_end() : std::nullopt;
    // A bad end number, a failed query and a No all lead here, back to the field for another try.
    if (!last) return em_fpzzhm.set_focus();

    void_results results("w_fpzf_plzfzz_czjg");
    void_each(*last, results);
    // Empty when the first read already ended the run, with no blank left or a number outside the
    // range.
    const bool none = results.is_empty();
    nvo_common::of_write_log(gs_yhid, gs_yhlx, gs_fplx, none ? "09" : "04", "空白发票作废", none ? "发票作废失败！" : "发票作废成功！");
    results.show();
    // The next blank number becomes the start of another range.
    if (show_next_blank())
        em_fpzzhm.set_focus();
    else
        close_window();
}

/// The last question names what will be voided, which is less than was typed when the disk's blanks end before. Gives the
/// number that it ends with; none after No.
std::optional<QString> w_fpzf_plzfzz::confirmed_end()
{
    QString reply, failure;
    if (!nvo_skpcmd().of_skp_queryinvosection(true, reply, /*ab_null=*/false, true, failure)) return {};
    const blank_range range = read_invoice_sections(reply).blanks_up_to(em_fpzzhm.text());
    const bool is_confirmed =
        rt::ask("提示信息", "此作废将无法还原，请您谨慎操作！是否继续？")
        && rt::ask("提示信息", QString("%1 至 %2，共 %3 张。是否作废该段发票？").arg(range.first, range.last).arg(range.count));
    return is_confirmed ? std::optional(range.last) : std::nullopt;
}

bool w_fpzf_plzfzz::end_number_passes()
{
    const auto refuse = [](const QString &why) {
        rt::message_box("提示信息", why, rt::icon::stop);
        return false;
    };
    const QString first = st_fpqshm.text(), last = em_fpzzhm.text();
    // Equal lengths make the comparison of texts below agree with that of numbers: "099" comes
    // before "100", but "99" would come after it.
    if (!nvo_common::of_isfphm(last) || last.size() != first.size())
        return refuse(QString("发票终止号码长度应该是 %1 位数字！").arg(first.size()));
    return first <= last || refuse("发票终止号码应该大于等于发票起始号码！");
}

/// Follows the disk, which may have moved on since the window opened, until it leaves the range or something goes wrong.
void w_fpzf_plzfzz::void_each(const QString &last, void_results &results)
{
    const please_wait waiting;
    const QString range_code = st_fpdm.text();
    // What is voided is the number that the read leaves in `number`; `expected` names the row in
    // the list should the read fail.
    for (QString expected = st_fpqshm.text();;) {
        QString code = range_code, number = expected, failure;
        if (!iuo_skpxx.of_read_skp_fphm(true, code, number, false, failure)) {
            // An empty code ends the run quietly, while any other failure gets a row with its
            // reason.
            const bool none_is_left = code.isEmpty();
            if (!none_is_left) results.add(range_code, expected, {void_outcome::refused, failure});
            return;
        }
        // Numbers under another code, or outside the limits, are not part of what was confirmed.
        if (code != range_code || number < st_fpqshm.text() || number > last) return;

        const void_outcome outcome = wf_fpzf_save_fpmx(code, number);
        results.add(code, number, outcome);
        // The first number that is not fully voided ends the run, and those behind it are left
        // alone.
        if (outcome.result != void_outcome::voided || number == last) return;
        // The padding keeps leading zeros: "00000199" gives 200 and then "00000200".
        expected = QString::number(number.toLongLong() + 1).rightJustified(number.size(), '0');
    }
}

void_outcome w_fpzf_plzfzz::wf_fpzf_save_fpmx(const QString &code, const QString &number)
{
    QDateTime day, time;
    QString failure;
    if (!iuo_skpxx.of_read_skp_time(true, day, time, false, failure)) return {void_outcome::refused, failure};
    rt::store record("d_fpzf_zfzz");
    start_void_record(record, code, number, time);
    const invoice_rules::outcome refused = check_void_record(record);
    if (!refused) return void_blank(record);
    // Only a refusal with `leave` set is told at once; either way the reason goes into the list.
    if (refused->leave) rt::message_box(refused->title, refused->message);
    return {void_outcome::refused, refused->message};
}
