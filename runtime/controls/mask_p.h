#pragma once

#include <QString>
#include <QValidator>

#include <vector>

namespace rt {

/// What may stand in a field of one line. With a mask: "####" digits, "###,##0.00" a number, "yyyy-mm-dd" and "hh:mm:ss" digits
/// that get their separators by themselves; emptied and incomplete texts always may.
struct entry_rules
{
    QString mask {};
    int limit = 0; ///< in characters, without a mask; 0: none
    bool upper_case = false;
    bool composing = true; ///< input methods work there

    bool operator==(const entry_rules &) const = default;
};

/// Keeps a field to its rules, however the text comes in. The toolkit's own limit would count what is dropped, and cut through
/// a character.
class entry_validator : public QValidator
{
public:
    entry_validator(const entry_rules &rules, QObject *parent);

    const entry_rules &rules() const { return rules_; }
    /// A text that stands there already stays whole, beyond the limit too.
    void make_room_for(const QString &held) { longest_ = rules_.limit > 0 ? std::max(rules_.limit, int(held.size())) : 0; }
    State validate(QString &text, int &cursor) const override;

    bool has_mask() const { return !rules_.mask.isEmpty(); }
    // --- With a mask
    bool is_moment() const { return !parts_.empty(); } ///< a date or a time
    bool is_digits() const { return parts_.empty() && !is_number(); }
    bool is_number() const;
    /// What it reads of a text that is typed or pasted; "": nothing.
    QString readable(const QString &given) const;
    /// Whether these digits are a whole value; a number has no length of its own, so it never is.
    bool fills_mask(const QString &typed) const;
    bool has_room_for(const QString &whole) const;
    /// Whether a sign that is typed stands behind the caret already; in a date or time any sign means the separator.
    bool is_sign_there(const QString &typed, const QString &behind) const;
    /// Whether nothing more can be typed at the end.
    bool is_full(const QString &text) const;

private:
    struct part
    {
        qsizetype digits;
        QString behind; ///< separator
    };

    qsizetype decimals() const;
    bool holds_two_moments(const QString &text) const;
    void keep_to_limit(QString &text, int &cursor) const;
    void arrange_moment(QString &text, int &cursor) const;
    qsizetype join(const std::vector<QString> &typed, std::size_t at, qsizetype offset, QString &text) const; ///< the cursor's place

    const entry_rules rules_;
    int longest_;
    std::vector<part> parts_; ///< of a date or a time
};

bool is_moment_mask(const QString &pattern); ///< of a date or a time
bool is_digit_mask(const QString &pattern);

} // namespace rt
