#include "outside/cipher/cipher.h"

#include "outside/switchboard/switchboard.h"
#include "runtime/core/files.h"
#include "runtime/core/settings.h"
#include "runtime/core/text.h"
#include "runtime/core/turn.h"

#include <QCryptographicHash>
#include <QFile>

#include <openssl/evp.h>
#include <openssl/rand.h>

namespace {

constexpr const char *settings_file = "ini/outside.ini";
constexpr int key_bytes = 24;

QByteArray stored_key() { return rt::read_setting(settings_file, "Cipher", "Key").toLatin1(); }

QByteArray random_key()
{
    QByteArray key(key_bytes, '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char *>(key.data()), key_bytes) != 1) return {};
    return key.toHex().toUpper();
}

/// The first program that needs the key makes it, for all programs of the installation.
QByteArray make_key()
{
    if (!rt::make_private_folder("ini")) return {};
    const rt::turn own(QString(settings_file) + ".lock");
    if (!own.has_come()) return {};
    if (const QByteArray key = stored_key(); !key.isEmpty()) return key;

    const QByteArray key = random_key();
    const bool written = !key.isEmpty() && rt::make_private_file(settings_file) && rt::write_setting(settings_file, "Cipher", "Key", key);
    return written ? key : QByteArray();
}

/// The bytes of a text of hexadecimal digits; none when it is anything else.
QByteArray bytes_of(const QByteArray &hex)
{
    const QByteArray bytes = QByteArray::fromHex(hex);
    return bytes.toHex() == hex.toLower() ? bytes : QByteArray();
}

std::optional<QByteArray> run_cipher(const QByteArray &input, bool encipher)
{
    QByteArray key = stored_key();
    if (key.isEmpty()) key = make_key();
    key = bytes_of(key);
    if (key.size() != key_bytes) return {};

    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    const auto bytes = [](const QByteArray &text) { return reinterpret_cast<const unsigned char *>(text.constData()); };
    constexpr unsigned char start[8] = {};
    QByteArray output(input.size() + 8, '\0');
    auto *to = reinterpret_cast<unsigned char *>(output.data());
    int length = 0, last = 0;
    const bool done = EVP_CipherInit_ex(context.get(), EVP_des_ede3_cbc(), nullptr, bytes(key), start, encipher) == 1
                   && EVP_CipherUpdate(context.get(), to, &length, bytes(input), int(input.size())) == 1
                   && EVP_CipherFinal_ex(context.get(), to + length, &last) == 1;
    if (!done) return {};
    output.truncate(length + last);
    return output;
}

int scripted_answer(const switchboard::scripted &answer, int success, QByteArray &output)
{
    if (answer.result == success) output = answer.reply;
    return answer.result;
}

QByteArray md5_of_file(const QString &name)
{
    QFile file(rt::path(name));
    QCryptographicHash digest(QCryptographicHash::Md5);
    return file.open(QIODevice::ReadOnly) && digest.addData(&file) ? digest.result().toHex() : QByteArray();
}

bool is_white(char character) { return character == ' ' || (character >= '\t' && character <= '\r'); }

} // namespace

namespace triple_des {

int DesEn(const QByteArray &str, QByteArray &out)
{
    if (const auto answer = switchboard::ask("DesEn", {switchboard::secret()})) return scripted_answer(*answer, 0, out);
    const auto enciphered = run_cipher(str, true);
    if (!enciphered) return 1;
    out = enciphered->toHex().toUpper();
    return 0;
}

int DesDe(const QByteArray &str, QByteArray &out)
{
    if (const auto answer = switchboard::ask("DesDe", {switchboard::secret()})) return scripted_answer(*answer, 0, out);
    const QByteArray enciphered = bytes_of(str);
    if (enciphered.isEmpty()) return 1;
    const auto plain = run_cipher(enciphered, false);
    if (!plain) return 1;
    out = *plain;
    return 0;
}

} // namespace triple_des

namespace digest {

int MD5(int uctype, const QByteArray &sinput, QByteArray &soutput)
{
    if (const auto answer = switchboard::ask("MD5", {uctype, sinput})) return scripted_answer(*answer, 1, soutput);
    QByteArray digits;
    if (uctype == 1) digits = QCryptographicHash::hash(sinput, QCryptographicHash::Md5).toHex();
    if (uctype == 2) digits = md5_of_file(rt::from_gbk(sinput));
    if (digits.isEmpty()) return 0;
    soutput = digits;
    return 1;
}

int Base64(int uctype, const QByteArray &sinput, QByteArray &soutput)
{
    if (const auto answer = switchboard::ask("Base64", {uctype, sinput})) return scripted_answer(*answer, 1, soutput);
    if (uctype == 1) {
        soutput = sinput.toBase64();
        return 1;
    }
    if (uctype != 2) return 0;
    QByteArray packed = sinput;
    packed.removeIf(is_white);
    const auto decoded = QByteArray::fromBase64Encoding(packed, QByteArray::AbortOnBase64DecodingErrors);
    if (packed.size() % 4 != 0 || !decoded) return 0;
    soutput = decoded.decoded;
    return 1;
}

} // namespace digest
