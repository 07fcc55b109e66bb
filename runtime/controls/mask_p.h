#pragma once

#include <QString>
#include <QValidator>

#include <vector>

namespace rt {

/// Lets only what an edit mask admits be typed: "####" digits, "###,##0.00" a number, "yyyy-mm-dd" and "hh:mm:ss"
/// digits that get their separators by themselves. Emptied and incomplete texts are always admitted.
class mask_validator : public QValidator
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
    bool fits_number(const QString &text) const;
    void arrange_moment(QString &text, int &cursor) const;
    qsizetype join(const std::vector<QString> &typed, std::size_t at, qsizetype offset, QString &text) const; ///< the cursor's place

    const QString pattern_;
    std::vector<part> parts_; ///< of a date or a time
};

bool is_moment_mask(const QString &pattern); ///< of a date or a time
bool is_digit_mask(const QString &pattern);

} // namespace rt
