#include "ftcommon/helpers/nvo_cipher.h"

#include "outside/cipher/cipher.h"
#include "runtime/core/text.h"

static bool replace_by(int (*cipher)(const QByteArray &, QByteArray &), QString &text)
{
    QByteArray out;
    if (!rt::first_outside_gbk(text).isEmpty() || cipher(rt::to_gbk(text), out) != 0) return false;
    text = rt::from_gbk(out);
    return true;
}

bool nvo_cipher::of_cipher_enc(QString &as_password) const { return replace_by(triple_des::DesEn, as_password); }

bool nvo_cipher::of_cipher_des(QString &as_password) const { return replace_by(triple_des::DesDe, as_password); }

QString nvo_cipher::refusal_of(const QString &password)
{
    return rt::first_outside_gbk(password).isEmpty() ? "" : "用户口令含有无法识别的字符！";
}
