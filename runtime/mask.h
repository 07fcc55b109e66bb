#pragma once

#include <QString>
#include <QValidator>

namespace rt {

/// Lets only what an edit mask admits be typed: "####" digits, "###,##0.00" a number, "yyyy-mm-dd" and "hh:mm:ss"
/// digits that get their separators by themselves. Emptied and incomplete texts are always admitted.
class mask_validator : public QValidator
{
public:
    mask_validator(const QString &pattern, QObject *parent) : QValidator(parent), pattern_(pattern) {}
    State validate(QString &text, int &cursor) const override;

private:
    bool fits_moment(const QString &text) const;
    bool fits_number(const QString &text) const;
    QString with_separators(const QString &typed) const;

    const QString pattern_;
};

bool is_moment_mask(const QString &pattern); ///< of a date or a time
bool is_digit_mask(const QString &pattern);

} // namespace rt
