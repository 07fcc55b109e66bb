/*
 * Turns invoices in stores into the flat text of the tax-control disk and turns the disk's reply
 * back into store rows. Both ways walk the same field tables, so the order of a table's entries is
 * the format itself. `device_string` writes the numbering part, the content and two counted lists.
 * `append_invoices` cuts a reply into records, reads each in that same order, then lets the
 * record's state set flag, signs and references; a damaged record's rows are taken out again. Some
 * widths come from global variables that are looked up at each use, so they must be set before
 * anything is written or read.
 */
#include "ftcommon/invoice/device_invoice.h"

#include "ftcommon/disk/nvo_skpcmd.h"
#include "ftcommon/invoice/invoice_states.h"
#include "globals.h"
#include "runtime/core/text.h"

#include <algorithm>
#include <optional>

namespace {

// A new form needs a case in both `encoded` and `decoded`. The default in `encoded` would
// otherwise fill it with zeros in front without a word from the compiler.
enum class form {
    date,         ///< YYYYMMDD, zeros for none
    time,         ///< HHMMSS, zeros for none
    name,         ///< hexadecimal GBK
    amount,       ///< hundredths, hexadecimal
    blanks_after, ///< filled with blanks
    zeros_before, ///< filled with zeros, which stay when it is read
    flag,         ///< filled with zeros, read as its last character
    counted_zeros ///< a digit n, n zeros, the text
};

// One entry serves writer and reader alike, so a changed width or form changes both directions at
// once.
struct device_field
{
    QString column;
    form how;
    // Counted in characters of the text: a `name` of width 40 has room for 20 bytes of GBK.
    std::optional<int> fixed_width {};
    const int *template_width = nullptr; ///< where the disk's invoice template has it
    QString constant {};                 ///< written whatever the row holds, and passed over when read
    bool is_repeated = false;            ///< written from the row, passed over when read

    /// In characters. In front of a field without a width, two digits tell how many bytes follow.
    std::optional<int> width() const { return template_width ? *template_width : fixed_width; }
};

// The form plays no part here: the writer copies the text and the reader drops as many characters
// without comparing them.
device_field constant(const QString &text)
{
    return {.column = {}, .how = form::zeros_before, .fixed_width = int(text.size()), .constant = text};
}

// Keeps the address of `width`, not its value, as the tables are built before the program sets it.
// Pass only a variable that lives as long as the tables; a temporary would leave the pointer
// dangling.
device_field from_template(const QString &column, const int &width)
{
    return {.column = column, .how = form::zeros_before, .template_width = &width};
}

// Must stand above the tables: objects of one source file are initialized from top to bottom, and
// `numbering_fields` copies this one while it is built.
const QString zero_amount(12, '0');

// The layout of the string: the numbering part, the rest of the main row, each fee item, each second item.
const std::vector<device_field> numbering_fields {
    {"kprq", form::date, 8},
    {"hjje", form::amount, 12},
    {.column = "hjje", .how = form::amount, .fixed_width = 12, .is_repeated = true},
    constant(zero_amount),
    constant(zero_amount),
    constant(zero_amount),
    constant(zero_amount),
    constant(zero_amount),
    {"se", form::amount, 12},
    {"zgswjg_dm", form::counted_zeros, 12},
    {"cyrsbh", form::blanks_after, 20},
    {"spfsbh", form::blanks_after, 20},
    {"dkdw_dm", form::blanks_after, 20},
    {"kpsj", form::time, 6},
    {"zfrq", form::date, 8},
    {"zfsj", form::time, 6},
    {"zfr", form::name, 40},
    from_template("jddm", gi_len_jddm),
    from_template("jdhm", gi_len_jdhm),
};

// clang-format off
const std::vector<device_field> content_fields {
    from_template("tpdm", gi_len_tpdm),
    from_template("tphm", gi_len_tphm),
    {"se", form::amount, 10},
    {"dkbz", form::flag, 2},
    constant("9912"), constant("0299"), // version
    {"jqbh", form::name},
    {"shrmc", form::name}, {"shrsbh", form::name},
    {"fhrmc", form::name}, {"fhrsbh", form::name},
    {"spfmc", form::name}, {"cyrmc", form::name},
    {"dkdw_mc", form::name}, {"zgswjg_mc", form::name},
    {"qyd", form::name}, {"jyd", form::name}, {"ddd", form::name}, {"dz", form::name},
    {"qtxm1", form::name}, {"qtxm2", form::name},
    {"xmje1", form::amount}, {"xmje2", form::amount},
    {"jshj", form::amount}, {"slv", form::amount},
    {"czch", form::name}, {"ccdw", form::name}, {"bz", form::name},
    {"skr", form::name}, {"fhr", form::name}, {"kpr", form::name},
    {"wspzhm", form::name}, {"tzdh", form::name},
    {"kplx", form::name}, {"fplx", form::name},
};

// No field here has a width, so each one is preceded by its own byte count.
const std::vector<device_field> fee_item_fields {
    {"xmmc", form::name}, {"bhsje", form::amount}, {"sfhs", form::name}, {"sjje", form::amount},
};

const std::vector<device_field> second_item_fields {
    {"xmmc", form::name}, {"sl_zl", form::amount}, {"dwyj", form::amount}, {"jflc", form::amount},
    {"sjje", form::amount}, {"sfhs", form::name}, {"bhsje", form::amount},
};
// clang-format on

constexpr int most_bytes = 255; ///< that two digits can tell
// Two digits end at FF, so `encoded` cuts a longer name at 255 bytes.
static_assert(std::max({gi_len_shrmc, gi_len_fhrmc, gi_len_spfmc, gi_len_cyrmc, gi_len_dzmc, gi_len_qtxm2, gi_len_czch, gi_len_ccdw,
                        gi_len_bz, gi_len_tpr, gi_len_wspzhm, gi_len_tzdh, gi_len_qtxm11, gi_len_qtxm12})
                  <= most_bytes,
              "the disk would cut off what the form lets pass");
// Also keeps the arithmetic within bounds: `decoded` multiplies by 100, and a hundred times this
// limit, about 2.8e16, still fits into a qint64.
constexpr qint64 largest_field = 0xFFFF'FFFF'FFFF; ///< of a number, in 12 digits

// --- Writing

class string_writer
{
public:
    void add_row(const std::vector<device_field> &fields, const rt::store &rows, long row)
    {
        for (const device_field &field : fields) add(field, rows, row);
    }

    // The count comes first even for an empty list, since `read_list` begins by taking two digits.
    // Rows are numbered from 1.
    void add_list(const std::vector<device_field> &fields, const rt::store &rows)
    {
        text += disks_.of_switch_dec2hex(rows.row_count(), 0, 2);
        for (long row = 1; row <= rows.row_count(); ++row) add_row(fields, rows, row);
    }

    QString text;

private:
    void add(const device_field &field, const rt::store &rows, long row)
    {
        const QString written = field.constant.isEmpty() ? encoded(field, rows, row) : field.constant;
        // Fields without a width are names and amounts, both hexadecimal with two characters a
        // byte; hence the half. An amount of 12 digits is announced as 6 bytes.
        if (!field.width()) text += disks_.of_switch_dec2hex(long(written.size() / 2), 0, 2);
        text += written;
    }

    QString encoded(const device_field &field, const rt::store &rows, long row) const
    {
        const std::optional<int> width = field.width();
        if (field.how == form::amount) {
            // An empty amount goes out as zero. The sign is dropped here, and on the way back
            // `apply_state` restores it from the record's state.
            const rt::decimal amount = rows.decimal(row, field.column).value_or({});
            return disks_.of_switch_dec2hex(amount.absolute(), 2, width.value_or(12));
        }
        if (field.how == form::date || field.how == form::time) {
            const QDateTime moment = rows.datetime(row, field.column).value_or({});
            // Without a moment the field still needs its full width, or all fields after it would
            // shift.
            return moment.isValid() ? moment.toString(field.how == form::date ? "yyyyMMdd" : "HHmmss") : QString(width.value_or(0), '0');
        }

        const QString value = rows.text(row, field.column);
        // The filling is reckoned in GBK bytes, in which a Chinese character counts two, not in
        // characters of the QString.
        const int bytes = rt::gbk_length(value);
        const int missing = std::max(0, width.value_or(0) - bytes);
        switch (field.how) {
        // Without a width the field is just as long as its text, up to 510 digits, which the
        // prefix tells as 255 bytes.
        case form::name: return disks_.of_switch_asc2hex(value, width.value_or(2 * std::min(bytes, most_bytes)));
        case form::blanks_after: return value + QString(missing, ' ');
        case form::counted_zeros:
            // The digit itself takes one of the missing places. With width 12, a value of 9
            // characters lacks 3: "2", "00" and the value. An empty value gives "B" and eleven
            // zeros.
            return disks_.of_switch_dec2hex(std::max(0, missing - 1), 0, 1) + QString(std::max(0, missing - 1), '0') + value;
        // Left for `zeros_before` and `flag`: a flag "1" of width 2 becomes "01". Dates, times and
        // amounts have returned above.
        default: return QString(missing, '0') + value;
        }
    }

    nvo_skpcmd disks_;
};

// --- Reading

/// Takes the fields of a record off one after the other. It reads thousands of invoices, so it does the
/// conversions itself.
class string_reader
{
public:
    // Only a view is kept, so the text must outlive the reader.
    explicit string_reader(QStringView text) : rest_(text) {}

    void read_row(const std::vector<device_field> &fields, rt::store &rows, long row)
    {
        for (const device_field &field : fields) {
            const std::optional<int> width = field.width();
            // Constants and repeated fields are taken off too, as the next field begins where this
            // one ends. For a field without a width the inner call takes the byte count first:
            // "06" means that 12 characters follow.
            const QStringView written = take(width ? *width : 2 * int(hexadecimal(take(2))));
            if (field.constant.isEmpty() && !field.is_repeated) rows.set(row, field.column, decoded(field, written));
        }
    }

    // The items carry no invoice number in the text, so `code` and `number` must already have been
    // read from the numbering part. `xh` keeps their order, counted from 1.
    void read_list(const std::vector<device_field> &fields, rt::store &rows, const QString &code, const QString &number)
    {
        const qint64 count = hexadecimal(take(2));
        // Stops at the first damage, so that a broken count does not go on adding rows from text
        // that has run out.
        for (qint64 i = 1; i <= count && !is_damaged_; ++i) {
            const long row = rows.insert_row();
            read_row(fields, rows, row);
            rows.set(row, "jddm", code);
            rows.set(row, "jdhm", number);
            rows.set(row, "xh", i);
        }
    }

    QString rest() const { return rest_.toString(); }
    /// The text ended too early, or held something else than its fields can.
    bool is_damaged() const { return is_damaged_; }

private:
    QStringView take(int width)
    {
        // Compared before the cut. At the end of the text the caller gets what is left, perhaps
        // nothing, and reading goes on; whoever uses the reader asks `is_damaged` once at the end.
        is_damaged_ |= width > rest_.size();
        const QStringView taken = rest_.left(width);
        rest_ = rest_.mid(taken.size());
        return taken;
    }

    rt::value decoded(const device_field &field, QStringView written)
    {
        switch (field.how) {
        case form::date: return date(written);
        case form::time: return time(written);
        case form::name: return name(written);
        // The text has hundredths, the decimal takes ten-thousandths: "0000000004D2" is 1234,
        // becomes 123400 and so 12.34.
        case form::amount: return rt::decimal::from_ten_thousandths(100 * hexadecimal(written));
        case form::blanks_after: return rt::trim(written.toString());
        case form::zeros_before: return written.toString();
        case form::flag: return written.right(1).toString();
        // Undoes the writer's count: in "200123456789" the 2 says to pass over two zeros, so the
        // text starts at index 3 and "123456789" remains.
        case form::counted_zeros: return written.mid(1 + hexadecimal(written.left(1))).toString();
        }
        return {};
    }

    qint64 hexadecimal(QStringView digits)
    {
        bool is_number = false;
        const qint64 number = digits.toLongLong(&is_number, 16);
        // The conversion accepts a sign, so "-1" would pass as a number and could become a
        // negative width. An empty field is no number either: an amount announced with 0 bytes
        // counts as damage.
        const bool fits = is_number && number >= 0 && number <= largest_field;
        is_damaged_ |= !fits;
        return fits ? number : 0;
    }

    QString name(QStringView digits)
    {
        const QByteArray hex = digits.toLatin1();
        const auto is_digit = [](char one) {
            return (one >= '0' && one <= '9') || (one >= 'A' && one <= 'F') || (one >= 'a' && one <= 'f');
        };
        // Checked beforehand because `fromHex` silently skips characters that are not hexadecimal
        // and would return a shorter, wrong name. An empty name passes.
        is_damaged_ |= !std::all_of(hex.begin(), hex.end(), is_digit);
        return rt::trim(rt::from_gbk(QByteArray::fromHex(hex)));
    }

    rt::value date(QStringView digits)
    {
        // Eight zeros are a missing date and no damage; anything else has to be a day of the
        // calendar.
        if (digits == u"00000000") return {};
        const QDate day(digits.left(4).toInt(), digits.mid(4, 2).toInt(), digits.mid(6).toInt());
        is_damaged_ |= !day.isValid();
        return day.isValid() ? rt::value(day) : rt::value();
    }

    /// The day comes from another field; only that one tells whether zeros are midnight or none.
    rt::value time(QStringView digits)
    {
        const QTime moment(digits.left(2).toInt(), digits.mid(2, 2).toInt(), digits.mid(4).toInt());
        is_damaged_ |= !moment.isValid();
        // The day is a mere carrier until `join_time_with_date` puts the real one in its place.
        return moment.isValid() ? rt::value(rt::date_time(QDate(1900, 1, 1), moment)) : rt::value();
    }

    QStringView rest_;
    bool is_damaged_ = false;
};

/// Whether `tpdm` and `tphm` name another invoice: a negative one's original, or what reversed a positive one.
enum class other_invoice { none, named, named_unless_zeros };

// The defaults stand for a voided blank number: voided, amounts multiplied by 0, no other invoice.
struct state_meaning
{
    QString fpbz = invoice_flag::voided;
    int sign = 0; ///< of the main row's amounts
    other_invoice other = other_invoice::none;
};

// A state without a line of its own gets the defaults, as "02" does.
state_meaning meaning_of(QStringView state)
{
    if (state == number_status::positive) return {invoice_flag::positive, 1, other_invoice::named_unless_zeros};
    if (state == number_status::negative) return {invoice_flag::negative, -1, other_invoice::named};
    if (state == number_status::voided_positive) return {invoice_flag::voided, 1};
    if (state == number_status::voided_negative) return {invoice_flag::voided, -1, other_invoice::named};
    return {};
}

// Mind the order of the two column names: the time column is overwritten, the date column only
// read. If the date is missing the time becomes null, even where "000000" was read as midnight.
void join_time_with_date(rt::store &rows, long row, const QString &time, const QString &date)
{
    const QDateTime day = rows.datetime(row, date).value_or({}), moment = rows.datetime(row, time).value_or({});
    rows.set(row, time, day.isValid() && moment.isValid() ? rt::value(rt::date_time(day.date(), moment.time())) : rt::value());
}

/// A voided blank invoice has no content of its own.
void fill_voided_blank(rt::store &rows, long row)
{
    for (const char *column : {"shrmc", "shrsbh", "fhrmc", "fhrsbh", "spfmc", "spfsbh", "qyd", "jyd", "ddd", "dz", "qtxm1", "qtxm2", "czch",
                               "ccdw", "bz", "skr", "fhr", "wspzhm", "tzdh"})
        rows.set(row, column, "");
    for (const char *column : {"xmje1", "xmje2", "hjje", "slv", "se", "jshj"}) rows.set(row, column, 0);
    rows.set(row, "jqbh", gs_skpbh);
    rows.set(row, "cyrmc", gs_dkdw_mc);
    rows.set(row, "cyrsbh", gs_dkdw_dm);
    rows.set(row, "dkdw_mc", gs_dkdw_mc);
    rows.set(row, "dkdw_dm", gs_dkdw_dm);
    rows.set(row, "zgswjg_mc", gs_zgswjg_mc);
    rows.set(row, "zgswjg_dm", gs_zgswjg_dm);
    // Relies on the numbering part, which has filled `zfr` before this runs.
    rows.set(row, "kpr", rows.text(row, "zfr"));
    rows.set(row, "dkbz", "0");
}

// An empty text counts as all zeros too.
bool is_all_zeros(const QString &text) { return text.count('0') == text.size(); }

// Runs once a row, after all its fields are read: a second pass would turn a negative invoice's
// amounts positive again.
void apply_state(const state_meaning &state, rt::store &rows, long row)
{
    rows.set(row, "fpbz", state.fpbz);
    // Replaces what the content fields have read into this column.
    rows.set(row, "kplx", gs_kplx);
    rows.set(row, "xzbz", "0");
    join_time_with_date(rows, row, "kpsj", "kprq");
    join_time_with_date(rows, row, "zfsj", "zfrq");
    // The text holds magnitudes only, so -1 turns 100.00 into -100.00. The rate and the item rows
    // keep what was read.
    for (const char *column : {"xmje1", "xmje2", "hjje", "se", "jshj"})
        rows.set(row, column, rows.decimal(row, column) * rt::nullable(rt::decimal(state.sign)));

    if (state.other == other_invoice::named) return;
    // Both have to be zeros; if only one is, a positive invoice keeps the two.
    const bool is_zeros = is_all_zeros(rows.text(row, "tpdm")) && is_all_zeros(rows.text(row, "tphm"));
    if (state.other == other_invoice::named_unless_zeros && !is_zeros) return;
    rows.set(row, "tpdm", "");
    rows.set(row, "tphm", "");
}

} // namespace

// Writes all rows of the two item stores without looking at their invoice number, so they must
// hold this invoice's items and no others.
QString device_string(const invoice_stores &invoice)
{
    string_writer writer;
    writer.add_row(numbering_fields, invoice.main, invoice.main.current_row());
    writer.add_row(content_fields, invoice.main, invoice.main.current_row());
    writer.add_list(fee_item_fields, invoice.fee_items);
    writer.add_list(second_item_fields, invoice.second_items);
    return writer.text;
}

// Has a shorter head than an issued invoice: 8 characters of date, the amount twice with 24, 60
// zeros and 40 digits of name, so the code starts at 132.
QString void_string(const QDate &day, const rt::decimal &total, const QString &voider, const QString &code, const QString &number)
{
    const nvo_skpcmd disks;
    const QString amount = disks.of_switch_dec2hex(total.absolute(), 2, 12);
    return day.toString("yyyyMMdd") + amount + amount + zero_amount.repeated(5) + disks.of_switch_asc2hex(voider, 40) + rt::trim(code)
         + rt::trim(number);
}

// Before code and number the string holds 236 characters.
QStringView detail_record::code() const { return body.mid(236, gi_len_jddm); }
// Found by position alone, without reading the body. In a record that is cut short the view may be
// short or empty.
QStringView detail_record::number() const { return body.mid(236 + gi_len_jddm, gi_len_jdhm); }

// The records are views into `reply`, which must outlive them.
std::vector<detail_record> detail_records(QStringView reply)
{
    std::vector<detail_record> records;
    while (!reply.isEmpty()) {
        bool is_number = false;
        // Characters 8 to 11 of the head tell the body's length in bytes, two characters each:
        // "0120" is 288 bytes, so 576 characters follow the head.
        const qsizetype length = 2 * qsizetype(reply.mid(8, 4).toUShort(&is_number, 16));
        const bool is_whole = is_number && reply.size() >= detail_head + length;
        records.push_back({reply.mid(12, 2), is_whole ? reply.mid(detail_head, length) : reply.mid(detail_head), is_whole});
        // A whole record moves on by at least its head, and a broken one empties the view, so the
        // loop comes to an end.
        reply = is_whole ? reply.mid(detail_head + length) : QStringView();
    }
    return records;
}

static void drop_rows_after(rt::store &rows, long last)
{
    while (rows.row_count() > last) rows.delete_row(rows.row_count());
}

static bool append_invoice(const detail_record &record, const invoice_stores &invoices)
{
    if (!record.is_whole) return false;

    const auto &[main, fee_items, second_items] = invoices;
    // Remembered to undo a damaged record: its items are those beyond these counts.
    const long fee_items_before = fee_items.row_count(), second_items_before = second_items.row_count();
    const long row = main.insert_row();
    string_reader reader(record.body);
    reader.read_row(numbering_fields, main, row);
    // Such a record is read no further than its numbering part; the other columns get fixed values
    // or those of the globals.
    if (record.state == number_status::voided_blank) {
        fill_voided_blank(main, row);
    } else {
        const QString code = main.text(row, "jddm"), number = main.text(row, "jdhm");
        reader.read_row(content_fields, main, row);
        reader.read_list(fee_item_fields, fee_items, code, number);
        reader.read_list(second_item_fields, second_items, code, number);
    }
    // What no field has claimed, so it must be taken after the last read.
    main.set(row, "skm", reader.rest());
    apply_state(meaning_of(record.state), main, row);
    if (!reader.is_damaged()) return true;

    drop_rows_after(main, row - 1);
    drop_rows_after(fee_items, fee_items_before);
    drop_rows_after(second_items, second_items_before);
    return false;
}

bool append_invoices(QStringView reply, const invoice_stores &invoices)
{
    bool are_whole = true;
    // `&=` calls the function for each record, so the good ones after a damaged one are still
    // appended.
    for (const detail_record &record : detail_records(reply)) are_whole &= append_invoice(record, invoices);
    return are_whole;
}
