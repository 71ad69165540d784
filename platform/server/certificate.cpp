/*
 * Keeps a usable certificate and its key in two PEM files. EnsureCertificate first tests the
 * existing pair by loading it into a TLS context. If that fails, it generates a P-256 key, builds
 * a certificate around it, signs it and encodes both in memory. The files are replaced last, so an
 * earlier failure leaves them as they were.
 */
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <memory>

#include "core/datetime.h"
#include "server/web_server.h"

namespace {
using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;
using Certificate = std::unique_ptr<X509, decltype(&X509_free)>;
using MemoryBuffer = std::unique_ptr<BIO, decltype(&BIO_free)>;

void AddExtension(X509* x509, int id, const char* value) {
    if (X509_EXTENSION* extension = X509V3_EXT_conf_nid(nullptr, nullptr, id, value)) {
        X509_add_ext(x509, extension, -1);
        // X509_add_ext stored a copy, so this object still has to be freed here.
        X509_EXTENSION_free(extension);
    }
}

Certificate CreateCertificate(EVP_PKEY* key) {
    Certificate x509(X509_new(), X509_free);
    // The value 2 stands for X.509 version 3, which extensions require.
    X509_set_version(x509.get(), 2);
    std::uint64_t serialNumber = 0;
    RAND_bytes(reinterpret_cast<std::uint8_t*>(&serialNumber), sizeof serialNumber);
    // The shift clears the top bit, so the number also fits a signed 64-bit integer:
    // 0xFFFFFFFFFFFFFFFF becomes 0x7FFFFFFFFFFFFFFF.
    ASN1_INTEGER_set_uint64(X509_get_serialNumber(x509.get()), serialNumber >> 1);
    ASN1_TIME_set(X509_getm_notBefore(x509.get()), 0);  // 1970, so that it stays valid if the clock is set back
    ASN1_TIME_set(X509_getm_notAfter(x509.get()), time_t(DateTime::UtcNow().UnixSeconds() + 3650L * 24 * 3600));
    X509_NAME* name = X509_get_subject_name(x509.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const std::uint8_t*>("localhost"), -1, -1, 0);
    // Equal issuer and subject mark the certificate as self-signed. The call copies the name, so
    // the name has to be complete by now.
    X509_set_issuer_name(x509.get(), name);
    X509_set_pubkey(x509.get(), key);
    AddExtension(x509.get(), NID_basic_constraints, "critical,CA:TRUE");
    AddExtension(x509.get(), NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1");
    return x509;
}

Bytes Read(BIO* memory) {
    char* data = nullptr;
    const long length = BIO_get_mem_data(memory, &data);
    return Bytes(data, data + length);
}

// True if the files belong together and are valid today.
bool IsValidPair(const Path& certificate, const Path& key) {
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> tls(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    // The certificate is loaded first because loading a key then fails if it doesn't belong to
    // that certificate.
    const bool isMatch = tls && SSL_CTX_use_certificate_file(tls.get(), certificate.c_str(), SSL_FILETYPE_PEM) == 1 &&
                         SSL_CTX_use_PrivateKey_file(tls.get(), key.c_str(), SSL_FILETYPE_PEM) == 1;
    ERR_clear_error();
    const X509* x509 = isMatch ? SSL_CTX_get0_certificate(tls.get()) : nullptr;
    time_t now = time_t(DateTime::UtcNow().UnixSeconds());
    // X509_cmp_time returns 0 for a time that it can't read, so these strict comparisons reject
    // such a certificate too.
    return x509 && X509_cmp_time(X509_get0_notBefore(x509), &now) < 0 &&
           X509_cmp_time(X509_get0_notAfter(x509), &now) > 0;
}
}  // namespace

bool EnsureCertificate(const Path& certificate, const Path& key) {
    if (IsValidPair(certificate, key)) return true;
    const Key newKey(EVP_EC_gen("P-256"), EVP_PKEY_free);
    if (!newKey) return false;
    const Certificate x509 = CreateCertificate(newKey.get());
    const MemoryBuffer certText(BIO_new(BIO_s_mem()), BIO_free), keyText(BIO_new(BIO_s_mem()), BIO_free);
    // If the key is replaced but the certificate isn't, the two files no longer match. The next
    // call then finds an invalid pair and creates both again.
    return X509_sign(x509.get(), newKey.get(), EVP_sha256()) && PEM_write_bio_X509(certText.get(), x509.get()) &&
           PEM_write_bio_PrivateKey(keyText.get(), newKey.get(), nullptr, nullptr, 0, nullptr, nullptr) &&
           Files::ReplacePrivate(key, Read(keyText.get())) && Files::Replace(certificate, Read(certText.get()));
}
