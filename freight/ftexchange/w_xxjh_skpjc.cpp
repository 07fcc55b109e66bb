/*
 * Queries the tax-control disk for invoices, by number or by day, or for its other stored data,
 * and puts the answer as text into one result box. Two pairs of radio buttons steer it:
 * wf_set_focus() switches between invoices and other data, and wf_set_mask() gives the same two
 * range fields a number or a date format. query() reads the radio buttons to choose the request,
 * and the two invoice queries check their input before the disk is asked.
 */
#include "ftexchange/w_xxjh_skpjc.h"

#include "ftcommon/helpers/please_wait.h"
#include "globals.h"
#include "runtime/core/text.h"
#include "runtime/windows/dialogs.h"

static const rt::registered<w_xxjh_skpjc> registration("w_xxjh_skpjc");

static void refuse(const QString &reason, rt::control &field)
{
    rt::message_box("错误信息", reason);
    field.set_focus();
}

w_xxjh_skpjc::w_xxjh_skpjc() : w_exchange_sheet("w_xxjh_skpjc", "查询税控盘信息", {2647, 1590}, {.tag = "退出查询税控盘信息！", .tab = 90})
{
    // clang-format off
    rb_fpmx.clicked  += [this] { wf_set_focus(true); };
    rb_qtxx.clicked  += [this] { wf_set_focus(false); };
    rb_fphm.clicked  += [this] { wf_set_mask(true); };
    rb_fprq.clicked  += [this] { wf_set_mask(false); };
    cb_query.clicked += [this] { query(); };
    // clang-format on
}

void w_xxjh_skpjc::begin(const QDate &today)
{
    // Kept because wf_set_mask() offers it as both ends of the range when the operator switches to
    // days.
    idt_skpdate = today;
    wf_set_focus(true);
    wf_set_mask(true);
}

void w_xxjh_skpjc::wf_set_focus(bool ab_state)
{
    for (rt::control *one : std::initializer_list<rt::control *> {&rb_fphm, &rb_fprq, &em_1, &em_2, &em_3}) one->enable(ab_state);
    (ab_state ? rb_fpmx : rb_qtxx).set_checked(true);
    // An old answer would no longer match the selected kind of query.
    mle_result.set_text("");
}

void w_xxjh_skpjc::wf_set_mask(bool ab_state)
{
    (ab_state ? rb_fphm : rb_fprq).set_checked(true);
    mle_result.set_text("");
    st_1.show(ab_state);
    em_1.show(ab_state);
    em_1.enable(ab_state);
    em_1.set_mask(rt::mask_kind::digits, QString(gi_len_jddm, '#'));
    em_1.set_text("");

    // By day the code field is hidden and the range moves up: fields at 400 and labels at 412,
    // against 460 and 472 by number.
    constexpr int lower_row = 460, only_row = 400, label_offset = 12;
    const int y = ab_state ? lower_row : only_row;
    st_2.set_text(ab_state ? "发票号码：" : "开具日期：");
    for (uo_statictext *label : {&st_2, &st_3}) label->move(label->where().x, y + label_offset);
    for (uo_editmask *field : {&em_2, &em_3}) {
        field->move(field->where().x, y);
        field->set_mask(ab_state ? rt::mask_kind::digits : rt::mask_kind::date, ab_state ? QString(gi_len_jdhm, '#') : "yyyy-mm-dd");
        // Switching the mode discards what was typed; numbers start empty, days start with the
        // disk's day.
        field->set_text(ab_state ? "" : idt_skpdate.toString(Qt::ISODate));
    }
}

void w_xxjh_skpjc::query()
{
    // Emptied first, so a refused or failed query leaves no earlier answer behind.
    mle_result.set_text("");
    if (rb_qtxx.checked())
        show_other_information();
    else if (rb_fphm.checked())
        show_invoices_by_number();
    else
        show_invoices_by_day();
}

void w_xxjh_skpjc::show_invoices_by_number()
{
    constexpr qint64 most_numbers = 65534;
    const QString code = rt::trim(em_1.text()), first = rt::trim(em_2.text()), last = rt::trim(em_3.text());
    if (code.size() != gi_len_jddm) return refuse(QString("发票代码长度为 %1 位数字！").arg(gi_len_jddm), em_1);
    if (first.size() != gi_len_jdhm) return refuse(QString("发票起始号码长度为 %1 位数字！").arg(gi_len_jdhm), em_2);
    if (last.size() != gi_len_jdhm) return refuse(QString("发票终止号码长度为 %1 位数字！").arg(gi_len_jdhm), em_3);
    // Comparing text is enough here: both have the same length and the mask is for digits, so
    // 00000099 sorts before 00000100.
    if (first > last) return refuse("发票起始号码不能大于发票终止号码！", em_2);
    // The limit is 65534 numbers, both ends counted: 00000001 to 00065534 differ by 65533 and
    // pass, 00000001 to 00065535 differ by 65534 and are refused.
    if (rt::to_integer(last) - rt::to_integer(first) >= most_numbers) return refuse("发票起止号码错误！", em_2);

    // Begins after the checks, so no refusal comes up during the wait, and lasts until the
    // function returns.
    const please_wait waiting;
    QString reply, told;
    if (iuo_cmd.of_skp_readinvodetail(true, 0, {}, {}, code, first, last, reply, true, told))
        mle_result.set_text("发票起始号码为：" + first + " 终止号码为：" + last + " 的数据信息\r\n" + reply);
}

void w_xxjh_skpjc::show_invoices_by_day()
{
    // Text that is no date becomes an invalid QDate, which the checks below catch.
    const QDate first = rt::to_date(em_2.text()).value_or({}), last = rt::to_date(em_3.text()).value_or({});
    if (!first.isValid()) return refuse("日期错误！", em_2);
    if (!last.isValid()) return refuse("日期错误！", em_3);
    if (first > last) return refuse("起始日期不能晚于终止日期！", em_2);

    const please_wait waiting;
    QString reply, told;
    if (!iuo_cmd.of_skp_readinvodetail(true, 1, first, last, "", "", "", reply, true, told)) return;
    const QString days = "发票开具起始日期为：" + first.toString(Qt::ISODate) + " 终止日期为：" + last.toString(Qt::ISODate);
    mle_result.set_text(days + " 的数据信息\r\n" + reply);
}

/// A disk may lack tax rates and sections; that is no failure to tell of.
void w_xxjh_skpjc::show_other_information()
{
    QString result, reply, told;
    // A block that can't be read is left out together with its heading, and the next ones are
    // still tried.
    const auto add_block = [&](const QString &number, const QString &heading, bool ab_tip) {
        if (iuo_cmd.of_public_readmanagedata(tax_control_disk, true, number, reply, ab_tip, told))
            result += heading + "\r\n" + reply + "\r\n";
    };
    add_block("01", "监控管理数据", true);
    add_block("02", "\r\n用户基本登记信息", true);
    add_block("03", "\r\n用户一般登记信息", true);
    add_block("04", "\r\n税种税目数据", false);
    if (iuo_cmd.of_skp_queryinvosection(true, reply, /*ab_null=*/false, false, told)) result += "\r\n发票段信息\r\n" + reply + "\r\n";
    // Set once at the end, so the box shows whatever could be read even if some blocks failed.
    mle_result.set_text(result);
}
