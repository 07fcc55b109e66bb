#pragma once

#include <QString>
#include <QValidator>

#include <vector>

class QLineEdit;

namespace rt {

/// Keeps a field to one line and to its limit, however the text comes in. The toolkit's own limit would count what is
/// dropped, and cut through a character.
class line_validator : public QValidator
{
public:
    using QValidator::QValidator;
    State validate(QString &text, int &cursor) const override;

    int limit = 0; ///< in characters; 0: none
};

/// Gives a field without a mask such a validator.
void keep_to_line(QLineEdit &field, int limit);

/// Lets only what an edit mask admits be typed: "####" digits, "###,##0.00" a number, "yyyy-mm-dd" and "hh:mm:ss"
/// digits that get their separators by themselves. Emptied and incomplete texts are always admitted.
class mask_validator : public line_validator
{
public:
    mask_validator(const QString &pattern, QObject *parent);
    State validate(QString &text, int &cursor) const override;
    /// Whether nothing more can be typed at the end.
    bool is_full(const QString &text) const;

private:
    struct part
    {
        qsizetype digits;
        QString behind; ///< separator
    };

    State validate_digits(QString &text, int &cursor) const;
    State validate_number(QString &text, int &cursor) const;
    bool fits_number(const QString &text) const;
    void arrange_moment(QString &text, int &cursor) const;
    qsizetype join(const std::vector<QString> &typed, std::size_t at, qsizetype offset, QString &text) const; ///< the cursor's place

    const QString pattern_;
    std::vector<part> parts_; ///< of a date or a time
};

bool is_moment_mask(const QString &pattern); ///< of a date or a time
bool is_digit_mask(const QString &pattern);

} // namespace rt
