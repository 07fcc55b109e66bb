/*
 * Checks the one row of a form before it is saved and returns the first fault with the column to
 * go to, or nothing if it passes. Missing and ill-formed values are looked for first, and the
 * trimmed text is written back; duplicates come last, on that tidied text.
 */
#include "ftcatalog/entry_rules.h"

#include "ftcommon/helpers/nvo_common.h"
#include "runtime/core/text.h"

namespace {

using outcome = std::optional<entry_fault>;

QString trimmed(rt::store &form, const QString &column)
{
    const QString text = rt::trim_invisible(form.text(1, column));
    form.set(1, column, text);
    return text;
}

outcome missing(rt::store &form, const QString &column, const QString &label)
{
    return trimmed(form, column).isEmpty() ? entry_fault {label + "内容不能为空！", column} : outcome();
}

outcome wrong_name_or_initials(rt::store &form, const QString &column, const saved_list &list)
{
    constexpr int longest_initials = 25;
    if (outcome fault = missing(form, column, list.form_label)) return fault;
    if (const QString words = nvo_common::unfit(list.form_label, form.text(1, column), list.limit); !words.isEmpty())
        return entry_fault {words, column};
    form.set(1, "pyjm", trimmed(form, "pyjm").toUpper());
    // Counted in GBK bytes, where a Chinese character takes two: 12 of them make 24 and pass, 13
    // make 26 and are refused.
    if (rt::gbk_length(form.text(1, "pyjm")) > longest_initials) return entry_fault {"拼音简码内容最长不超过２５个字符！", "pyjm"};
    return {};
}

outcome wrong_number(rt::store &form)
{
    const QString fault = nvo_common::taxpayer_number_fault(trimmed(form, "nsrsbh"));
    return fault.isEmpty() ? outcome() : entry_fault {fault, "nsrsbh"};
}

bool exactly(const QString &a, const QString &b) { return a == b; }

/// What the entry has had before is its own.
outcome taken(const rt::store &form, const rt::store &saved, const QString &column, const QString &label, const QString &before,
              bool equal(const QString &, const QString &))
{
    const QString text = form.text(1, column);
    const auto has_it = [&](const rt::row &row) { return equal(row.text(column), text); };
    // An entry that keeps its value would find itself in `saved`, hence the first test. For a new
    // entry `before` is empty and cannot match, as empty text was refused earlier. Rows count from
    // 1, so 0 from find means that none has it.
    if (equal(text, before) || saved.find(1, saved.row_count(), has_it) == 0) return {};
    return entry_fault {label + "为：" + text + " 重复！", column};
}

} // namespace

outcome check_party(rt::store &form, const saved_list &list, const str_xmlb &before)
{
    if (outcome fault = missing(form, "bm", "编码")) return fault;
    if (outcome fault = wrong_name_or_initials(form, "nsrmc", list)) return fault;
    if (outcome fault = wrong_number(form)) return fault;
    if (outcome fault = taken(form, list.rows, "bm", "编码", before.bm, rt::same_text)) return fault;
    // A party's name is taken only if equal to the letter, whereas codes, and the names in
    // check_name, are compared by same_text.
    return taken(form, list.rows, "nsrmc", list.form_label, before.nsrmc, exactly);
}

outcome check_name(rt::store &form, const saved_list &list, const str_xmlb &before)
{
    if (outcome fault = wrong_name_or_initials(form, "xmmc", list)) return fault;
    return taken(form, list.rows, "xmmc", list.form_label, before.xmmc, rt::same_text);
}
