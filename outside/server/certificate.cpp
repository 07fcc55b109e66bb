#include "outside/server/certificate.h"

#include "runtime/core/files.h"
#include "runtime/core/settings.h"

#include <QRandomGenerator>

#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <memory>

namespace {

template <class T>
using owned = std::unique_ptr<T, void (*)(T *)>;

bool add_extension(X509 *to, int name, const char *value)
{
    const owned<X509_EXTENSION> extension(X509V3_EXT_conf_nid(nullptr, nullptr, name, value), X509_EXTENSION_free);
    return extension && X509_add_ext(to, extension.get(), -1);
}

bool sign_itself(X509 *made, EVP_PKEY *key)
{
    constexpr int days_valid = 3653;
    X509_NAME *name = X509_get_subject_name(made);
    return X509_set_version(made, X509_VERSION_3)
        && ASN1_INTEGER_set_uint64(X509_get_serialNumber(made), QRandomGenerator::system()->generate64() | 1)
        && X509_time_adj_ex(X509_getm_notBefore(made), -1, 0, nullptr) && X509_time_adj_ex(X509_getm_notAfter(made), days_valid, 0, nullptr)
        && X509_NAME_add_entry_by_NID(name, NID_commonName, MBSTRING_ASC, reinterpret_cast<const unsigned char *>("exchange server"), -1,
                                      -1, 0)
        && X509_set_issuer_name(made, name) && X509_set_pubkey(made, key)
        && add_extension(made, NID_subject_alt_name, "IP:127.0.0.1,DNS:localhost")
        && add_extension(made, NID_basic_constraints, "critical,CA:FALSE") && X509_sign(made, key, EVP_sha256());
}

template <class Write>
bool save(const QString &file, Write write)
{
    const owned<BIO> text(BIO_new(BIO_s_mem()), BIO_free_all);
    if (!text || !write(text.get())) return false;
    char *bytes = nullptr;
    const long size = BIO_get_mem_data(text.get(), &bytes);
    return rt::write_private_file(file, QByteArray(bytes, size));
}

bool make_certificate()
{
    const owned<EVP_PKEY> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const owned<X509> made(X509_new(), X509_free);
    return key && made && sign_itself(made.get(), key.get()) && rt::make_private_folder("office")
        && save(certificate::key_file,
                [&](BIO *to) { return PEM_write_bio_PrivateKey(to, key.get(), nullptr, nullptr, 0, nullptr, nullptr); })
        && save(certificate::file, [&](BIO *to) { return PEM_write_bio_X509(to, made.get()); });
}

/// The settings file also holds the key of the passwords.
bool trust_certificate()
{
    constexpr char settings[] = "ini/outside.ini";
    return !rt::read_setting(settings, "Transfer", "CaFile").isEmpty()
        || (rt::make_private_folder("ini") && rt::make_private_file(settings)
            && rt::write_setting(settings, "Transfer", "CaFile", certificate::file));
}

} // namespace

bool certificate::provide()
{
    const bool is_there = rt::file_size(file) > 0 && rt::file_size(key_file) > 0;
    return (is_there || make_certificate()) && trust_certificate();
}
