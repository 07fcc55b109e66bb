#pragma once

#include <QString>

/// Enciphers the passwords that the suite stores. The same text always gives the same cipher text.
class nvo_cipher
{
public:
    /// Both replace the text in place; when they return false it keeps its value.
    bool of_cipher_enc(QString &as_password) const;
    bool of_cipher_des(QString &as_password) const;

    /// Why the cipher will not take a password, in words that give nothing of it away; empty when it will.
    static QString refusal_of(const QString &password);
};
