#include "ftcommon/helpers/nvo_common.h"

#include "runtime/core/text.h"

#include <algorithm>

namespace {

bool is_digit(QChar character) { return character >= u'0' && character <= u'9'; }

bool is_digit_or_letter(QChar character)
{
    return is_digit(character) || (character >= u'A' && character <= u'Z') || (character >= u'a' && character <= u'z');
}

/// The character, or its code where it would not be seen: "U+200B".
QString name_of(const QString &character)
{
    const char32_t code = character.toUcs4().front();
    const bool is_seen = !rt::is_invisible(code) && QChar::isPrint(code) && !QChar::isMark(code);
    return is_seen ? character : "U+" + QString::number(code, 16).toUpper().rightJustified(4, '0');
}

template <class Test>
QString leading(const QString &text, long most, Test belongs)
{
    const auto end = text.begin() + std::clamp<qsizetype>(most, 0, text.size());
    return QString(text.begin(), std::find_if_not(text.begin(), end, belongs) - text.begin());
}

} // namespace

// --- Codes

bool nvo_common::of_isfphm(const QString &as_fphm) { return std::all_of(as_fphm.begin(), as_fphm.end(), is_digit); }

bool nvo_common::of_isswjgdm(const QString &as_swjgdm) { return of_isfphm(as_swjgdm); }

bool nvo_common::of_isnsrsbh(const QString &as_nsrsbh) { return std::all_of(as_nsrsbh.begin(), as_nsrsbh.end(), is_digit_or_letter); }

QString nvo_common::taxpayer_number_fault(const QString &number)
{
    if (number.size() >= 15 && number.size() <= 20 && of_isnsrsbh(number)) return {};
    const QString fault = "纳税人识别号只能是１５－２０位数字或字母！";
    const auto unseen = std::ranges::find_if(number, [](QChar one) { return one != u' ' && rt::is_invisible(one.unicode()); });
    return unseen == number.end() ? fault : fault + "其中有看不见的字符：" + name_of(*unseen) + "！";
}

QString nvo_common::day_fault(const QDate &day, const QString &name, int first_year)
{
    QString year = QString::number(first_year);
    for (QChar &digit : year) digit = QChar(digit.unicode() - u'0' + u'０');
    if (!day.isValid()) return "请正确填写" + name + "！";
    if (day.year() < first_year) return name + "不能早于" + year + "年０１月０１日！";
    if (day > QDate(2100, 1, 1)) return name + "不能晚于２１００年０１月０１日！";
    return {};
}

QString nvo_common::of_get_swjgdm(const QString &as_swjgdm, long al_len) { return leading(as_swjgdm, al_len, is_digit); }

QString nvo_common::of_get_nsrsbh(const QString &as_nsrsbh, long al_len) { return leading(as_nsrsbh, al_len, is_digit_or_letter); }

// --- Texts and numbers

QString nvo_common::of_fill_character(const QString &as_str, int ai_type, long al_len, const QString &as_character)
{
    const QString pad = as_character.left(1);
    const long missing = al_len - rt::gbk_length(as_str);
    if (pad.isEmpty() || missing <= 0) return as_str;
    const QString padding = pad.repeated(missing / rt::gbk_length(pad));
    return ai_type == 0 ? padding + as_str : as_str + padding;
}

QString nvo_common::of_get_string(const QString &as_str, long al_len)
{
    const QString line_break = "\r\n";
    const QString text = rt::trim(as_str);
    QString lines;
    long column = 1;
    const auto begin_line = [&] {
        if (!lines.isEmpty() && !lines.endsWith(line_break)) lines += line_break;
        column = 1;
    };
    const auto width_at = [&](qsizetype at) { return at < text.size() && text[at].unicode() > 128 ? 2 : 1; };

    for (qsizetype at = 0; at < text.size(); ++at) {
        if (QStringView(text).mid(at).startsWith(line_break)) {
            begin_line();
            ++at;
            continue;
        }
        lines += text[at];
        column += width_at(at);
        const bool is_full = column > al_len || (column == al_len && width_at(at + 1) == 2);
        if (al_len > 0 && is_full) begin_line();
    }
    return lines;
}

QString nvo_common::unfit(const QString &label, const QString &text, int limit)
{
    if (const QString unknown = unknown_character(label, text); !unknown.isEmpty()) return unknown;
    if (rt::gbk_length(text) <= limit) return {};
    return label + QString("内容最长不超过 %1 个字符与数字或 %2 个汉字！").arg(limit).arg(limit / 2);
}

QString nvo_common::unknown_character(const QString &label, const QString &text)
{
    const QString character = rt::first_outside_gbk(text);
    return character.isEmpty() ? QString() : label + "含有无法识别的字符：" + name_of(character) + "！";
}

QString nvo_common::of_get_initialspell(const QString &as_data)
{
    constexpr int most_initials = 25;
    QString initials;
    for (const QChar character : as_data)
        if (const char initial = rt::pinyin_initial(character)) initials += QChar(initial).toUpper();
    return initials.left(most_initials);
}

QString nvo_common::of_numtocap(const rt::decimal &adc_rmb)
{
    static const QString digits = "零壹贰叁肆伍陆柒捌玖";
    static const QString units = "分角元拾佰仟万拾佰仟亿拾佰仟万";
    static const QString zero = "零";

    const rt::decimal amount = adc_rmb.rounded(2);
    if (amount.is_zero()) return "零元整";
    const QString fen = (amount.absolute() * 100).to_string(0);
    if (fen.size() > units.size()) return "Infinity";

    QString capitals;
    const auto drop_zeros = [&] {
        while (capitals.endsWith(zero)) capitals.chop(1);
    };
    for (qsizetype i = 0; i < fen.size(); ++i) {
        const QChar unit = units[fen.size() - 1 - i];
        if (fen[i] != '0') {
            capitals += QString(digits[fen[i].digitValue()]) + unit;
            continue;
        }
        drop_zeros();
        const bool after_yi = capitals.endsWith(u'亿');
        if (unit == u'亿' || unit == u'元' || (unit == u'万' && !after_yi))
            capitals += unit;
        else if (!after_yi)
            capitals += zero;
    }
    drop_zeros();
    if (capitals.endsWith(u'元')) capitals += "整";
    return amount < 0 ? "负数：" + capitals : capitals;
}

QString nvo_common::of_itoz(quint32 n) { return QString("%1").arg(n, 8, 16, QChar('0')).toUpper(); }

QString nvo_common::of_changejz(long ll_decimal, int ai_how)
{
    const bool is_known_base = ai_how == 2 || ai_how == 8 || ai_how == 16;
    return ll_decimal > 0 && is_known_base ? QString::number(ll_decimal, ai_how).toUpper() : QString("");
}

QString nvo_common::type_code(int ai_fplx) { return of_changejz(ai_fplx, 16).toLower().rightJustified(2, '0'); }

QString nvo_common::first_ten(const QStringList &names, const QString &separator, const QString &counted)
{
    constexpr int most = 10;
    const QString shown = names.mid(0, most).join(separator);
    return names.size() > most ? shown + QString(" 等 %1 %2").arg(names.size()).arg(counted) : shown;
}
