#include "ftcommon/helpers/nvo_cipher.h"
#include "ftcommon/settings/nvo_profile.h"

QString nvo_profile::of_vorn_read_userpasswd() const
{
    QString password = read("UserPasswd");
    return nvo_cipher().of_cipher_des(password) ? password : QString();
}

bool nvo_profile::of_vorn_write_userpasswd(const QString &as_value) const
{
    QString password = as_value;
    return nvo_cipher().of_cipher_enc(password) && write("UserPasswd", password);
}
