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
using Memory = std::unique_ptr<BIO, decltype(&BIO_free)>;

void Extend(X509* paper, int kind, const char* value) {
    if (X509_EXTENSION* one = X509V3_EXT_conf_nid(nullptr, nullptr, kind, value)) {
        X509_add_ext(paper, one, -1);
        X509_EXTENSION_free(one);
    }
}

Certificate Describe(EVP_PKEY* key) {
    Certificate paper(X509_new(), X509_free);
    X509_set_version(paper.get(), 2);
    std::uint64_t number = 0;
    RAND_bytes(reinterpret_cast<std::uint8_t*>(&number), sizeof number);
    ASN1_INTEGER_set_uint64(X509_get_serialNumber(paper.get()), number >> 1);
    ASN1_TIME_set(X509_getm_notBefore(paper.get()), 0);  // the clock may be ahead now, and corrected later
    ASN1_TIME_set(X509_getm_notAfter(paper.get()), time_t(DateTime::UtcNow().UnixSeconds() + 3650L * 24 * 3600));
    X509_NAME* name = X509_get_subject_name(paper.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const std::uint8_t*>("localhost"), -1, -1, 0);
    X509_set_issuer_name(paper.get(), name);
    X509_set_pubkey(paper.get(), key);
    Extend(paper.get(), NID_basic_constraints, "critical,CA:TRUE");
    Extend(paper.get(), NID_subject_alt_name, "DNS:localhost,IP:127.0.0.1");
    return paper;
}

Bytes Content(BIO* memory) {
    char* data = nullptr;
    const long length = BIO_get_mem_data(memory, &data);
    return Bytes(data, data + length);
}

// True if the files belong together and are valid today.
bool IsPair(const Path& certificate, const Path& key) {
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> test(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    const bool isPair = test && SSL_CTX_use_certificate_file(test.get(), certificate.c_str(), SSL_FILETYPE_PEM) == 1 &&
                        SSL_CTX_use_PrivateKey_file(test.get(), key.c_str(), SSL_FILETYPE_PEM) == 1;
    ERR_clear_error();
    const X509* paper = isPair ? SSL_CTX_get0_certificate(test.get()) : nullptr;
    time_t now = time_t(DateTime::UtcNow().UnixSeconds());
    return paper && X509_cmp_time(X509_get0_notBefore(paper), &now) < 0 &&
           X509_cmp_time(X509_get0_notAfter(paper), &now) > 0;
}
}  // namespace

bool MakeCertificate(const Path& certificate, const Path& key) {
    if (IsPair(certificate, key)) return true;
    const Key pair(EVP_EC_gen("P-256"), EVP_PKEY_free);
    if (!pair) return false;
    const Certificate paper = Describe(pair.get());
    const Memory open(BIO_new(BIO_s_mem()), BIO_free), secret(BIO_new(BIO_s_mem()), BIO_free);
    return X509_sign(paper.get(), pair.get(), EVP_sha256()) && PEM_write_bio_X509(open.get(), paper.get()) &&
           PEM_write_bio_PrivateKey(secret.get(), pair.get(), nullptr, nullptr, 0, nullptr, nullptr) &&
           Files::ReplacePrivate(key, Content(secret.get())) && Files::Replace(certificate, Content(open.get()));
}
