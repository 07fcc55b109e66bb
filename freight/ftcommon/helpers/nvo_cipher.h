#pragma once

#include <QString>

/// Enciphers the passwords that the suite stores. The same text always gives the same cipher text.
class nvo_cipher
{
public:
    /// Both replace the text in place; when they return false it keeps its value.
    bool of_cipher_enc(QString &as_password) const;
    bool of_cipher_des(QString &as_password) const;
};
