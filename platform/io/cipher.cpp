/*
 * Wraps OpenSSL for CBC encryption, password-based keys, Base64, random bytes and Diffie-Hellman
 * key agreement, and adds a plain hexadecimal writer. Encrypt and Decrypt share RunCipher and
 * differ only in its direction flag. A KeyPair draws its secret when constructed and never changes
 * afterwards, so copies can share one State. Each side sends its PublicKey and passes the one it
 * receives to SharedSecret, which checks group and range before using it; both then hold the same
 * bytes.
 */
#include "io/cipher.h"

#include "core/flag.h"

#include <openssl/bn.h>
#include <openssl/core_names.h>
#include <openssl/dh.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <openssl/rand.h>
#include <openssl/x509.h>

#include <algorithm>
#include <limits>

namespace {
// Frees an OpenSSL object with the function `free`, such as BN_clear_free.
template <auto free>
struct Deleter {
    template <class T>
    void operator()(T* object) const {
        free(object);
    }
};
// As the function is part of the type, such a pointer can be created empty, without naming its
// deleter. KeyPair::State needs that for its members.
template <class T, auto free>
using OwnedPtr = std::unique_ptr<T, Deleter<free>>;
using Number = OwnedPtr<BIGNUM, BN_clear_free>;
using Key = OwnedPtr<EVP_PKEY, EVP_PKEY_free>;

// The key's length alone selects the variant. Triple DES with 16 bytes uses two keys, with 24
// bytes three.
const EVP_CIPHER* FindCipher(Cipher cipher, std::size_t keyBytes) {
    if (cipher == Cipher::Aes) {
        if (keyBytes == 16) return EVP_aes_128_cbc();
        if (keyBytes == 24) return EVP_aes_192_cbc();
        if (keyBytes == 32) return EVP_aes_256_cbc();
    } else {
        if (keyBytes == 16) return EVP_des_ede_cbc();
        if (keyBytes == 24) return EVP_des_ede3_cbc();
    }
    throw DataError("No cipher has a key of " + std::to_string(keyBytes) + " bytes");
}

using Encrypting = Flag<struct EncryptingTag>;
constexpr Encrypting ENCRYPTING = true, DECRYPTING = false;

Bytes RunCipher(Encrypting isEncrypting, Cipher cipher, ByteView key, ByteView iv, ByteView data) {
    const EVP_CIPHER* cipherVariant = FindCipher(cipher, key.size());
    // OpenSSL gets only a pointer to the vector and would read past a short one. AES needs 16
    // bytes, triple DES 8.
    if (iv.size() != std::size_t(EVP_CIPHER_get_iv_length(cipherVariant)))
        throw DataError("The initialization vector has the wrong length");
    // OpenSSL takes and returns lengths as int. Half the range leaves ample room for the padding.
    if (data.size() > std::size_t(std::numeric_limits<int>::max()) / 2) throw DataError("The data is too large");
    const OwnedPtr<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> context(EVP_CIPHER_CTX_new());
    // Padding adds between one byte and a whole block: 16 bytes become 32 with AES, 15 become 16.
    Bytes result(data.size() + std::size_t(EVP_CIPHER_get_block_size(cipherVariant)));
    int length = 0, lastLength = 0;
    // Each step needs the one before, and && stops at the first failure. When decrypting, the
    // final call checks the padding, which is where a wrong key normally shows.
    const bool hasSucceeded =
        EVP_CipherInit_ex(context.get(), cipherVariant, nullptr, key.data(), iv.data(), isEncrypting) &&
        EVP_CipherUpdate(context.get(), result.data(), &length, data.data(), int(data.size())) &&
        EVP_CipherFinal_ex(context.get(), result.data() + length, &lastLength);
    // OpenSSL queues errors per thread; without this, later code could take an old one for its
    // own.
    ERR_clear_error();
    if (!hasSucceeded)
        throw DataError(isEncrypting ? "Encrypting failed" : "Decrypting failed: the key is wrong or the data damaged");
    result.resize(std::size_t(length + lastLength));
    return result;
}
}  // namespace

Bytes Encrypt(Cipher cipher, ByteView key, ByteView iv, ByteView data) {
    return RunCipher(ENCRYPTING, cipher, key, iv, data);
}
Bytes Decrypt(Cipher cipher, ByteView key, ByteView iv, ByteView data) {
    return RunCipher(DECRYPTING, cipher, key, iv, data);
}

Bytes DeriveKey(std::string_view password, ByteView salt, int rounds, int length) {
    // A negative length would turn into a huge size.
    Bytes key(std::size_t(std::max(length, 0)));
    if (PKCS5_PBKDF2_HMAC_SHA1(password.data(), int(password.size()), salt.data(), int(salt.size()), rounds, length,
                               key.data()) != 1)
        throw DataError("No key can be derived with these parameters");
    return key;
}

std::string ToHex(ByteView data) {
    std::string text;
    for (const std::uint8_t byte : data) text.append({"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]});
    return text;
}

std::string ToBase64(ByteView data) {
    std::string text((data.size() + 2) / 3 * 4 + 1, 0);  // OpenSSL adds a zero byte
    // EVP_EncodeBlock returns the length without its zero byte, so this cuts that byte off. For 4
    // bytes of data, the buffer has 9 characters and the text keeps 8.
    text.resize(
        std::size_t(EVP_EncodeBlock(reinterpret_cast<std::uint8_t*>(text.data()), data.data(), int(data.size()))));
    return text;
}

Bytes FromBase64(std::string_view text) {
    std::string base64;
    for (const char letter : text)
        if (letter != ' ' && letter != '\n' && letter != '\r' && letter != '\t') base64 += letter;
    // If there is nothing but '=', or no text at all, find_last_not_of returns npos and adding 1
    // gives 0. So "====" has a padding of 4 and is refused, while empty text gives empty data.
    const std::size_t end = base64.find_last_not_of('=') + 1, padding = base64.size() - end;
    if (base64.size() % 4 != 0 || padding > 2 || base64.find('=') < end) throw DataError("This is not valid Base64");
    Bytes data(base64.size() / 4 * 3);
    const int length =
        EVP_DecodeBlock(data.data(), reinterpret_cast<const std::uint8_t*>(base64.data()), int(base64.size()));
    if (length < 0) throw DataError("This is not valid Base64");
    // EVP_DecodeBlock counts padding as decoded zero bytes: "TQ==" yields 3 bytes, of which 1
    // remains.
    data.resize(std::size_t(length) - padding);
    return data;
}

void FillRandom(std::span<std::uint8_t> target) {
    if (RAND_bytes(target.data(), int(target.size())) != 1) throw std::runtime_error("The system has no random bytes");
}

// -- key agreement
struct KeyPair::State {
    Number prime, generator, secret, publicValue;
};

namespace {
Number ParseNumber(const std::string& text) {
    BIGNUM* number = nullptr;
    // BN_hex2bn stops at the first character that isn't a hexadecimal digit and returns how many
    // it used. "12G" gives 2 instead of 3 and is refused. A number may exist even then, so it is
    // freed.
    if (text.empty() || BN_hex2bn(&number, text.c_str()) != int(text.size())) {
        BN_free(number);
        throw DataError("The key group is ill-formed");
    }
    return Number(number);
}

// Returns base ^ exponent mod prime. Set BN_FLG_CONSTTIME for secret exponents.
Number PowerModulo(const BIGNUM* base, const BIGNUM* exponent, const BIGNUM* prime) {
    const OwnedPtr<BN_CTX, BN_CTX_free> scratchMemory(BN_CTX_new());
    Number result(BN_new());
    if (!BN_mod_exp(result.get(), base, exponent, prime, scratchMemory.get()))
        throw DataError("The key group cannot be used");
    return result;
}

// With a public value outside 2 ... p - 2, the agreed key could be guessed.
bool IsSafePublicValue(const BIGNUM* value, const BIGNUM* prime) {
    // For a prime of 23, the accepted values are 2 to 21.
    const Number max(BN_dup(prime));
    BN_sub_word(max.get(), 2);
    return !BN_is_negative(value) && BN_cmp(value, BN_value_one()) > 0 && BN_cmp(value, max.get()) <= 0;
}

Number GetParameter(const EVP_PKEY* key, const char* name) {
    BIGNUM* number = nullptr;
    if (!EVP_PKEY_get_bn_param(key, name, &number)) throw DataError("The other public key is incomplete");
    return Number(number);
}
}  // namespace

KeyPair::KeyPair(const KeyGroup& group) {
    auto state = std::make_shared<State>();
    state->prime = ParseNumber(group.prime);
    state->generator = ParseNumber(group.generator);
    // The constant-time exponentiation needs an odd modulus. The generator's range also rules out
    // negative primes and those below 5, so the range for the secret below is never empty.
    if (!BN_is_odd(state->prime.get()) || !IsSafePublicValue(state->generator.get(), state->prime.get()))
        throw DataError("The key group cannot be used");

    const Number range(BN_dup(state->prime.get()));  // for a secret in 1 ... p - 2
    BN_sub_word(range.get(), 2);
    state->secret.reset(BN_secure_new());
    // The result is at least 0 and less than `range`, so adding 1 gives the wanted bounds. For a
    // prime of 23, 0 to 20 becomes 1 to 21.
    if (!BN_priv_rand_range(state->secret.get(), range.get()))
        throw std::runtime_error("The system has no random bytes");
    BN_add_word(state->secret.get(), 1);
    // Must come before the first PowerModulo. The flag stays with the number, so SharedSecret
    // benefits from it too.
    BN_set_flags(state->secret.get(), BN_FLG_CONSTTIME);
    state->publicValue = PowerModulo(state->generator.get(), state->secret.get(), state->prime.get());
    m_state = std::move(state);
}

// Builds an OpenSSL key from group and public value, then encodes it. The secret isn't among the
// parameters, so it can't get into the result.
Bytes KeyPair::PublicKey() const {
    const OwnedPtr<OSSL_PARAM_BLD, OSSL_PARAM_BLD_free> builder(OSSL_PARAM_BLD_new());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_FFC_P, m_state->prime.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_FFC_G, m_state->generator.get());
    OSSL_PARAM_BLD_push_BN(builder.get(), OSSL_PKEY_PARAM_PUB_KEY, m_state->publicValue.get());
    const OwnedPtr<OSSL_PARAM, OSSL_PARAM_free> parameters(OSSL_PARAM_BLD_to_param(builder.get()));
    const OwnedPtr<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new_from_name(nullptr, "DH", nullptr));
    EVP_PKEY* publicKey = nullptr;
    std::uint8_t* der = nullptr;
    EVP_PKEY_fromdata_init(context.get());
    EVP_PKEY_fromdata(context.get(), &publicKey, EVP_PKEY_PUBLIC_KEY, parameters.get());
    const Key key(publicKey);
    // With `der` null, i2d_PUBKEY allocates the buffer itself, hence the OPENSSL_free below. If no
    // key could be made, the length of 0 leads to the exception.
    const int length = key ? i2d_PUBKEY(key.get(), &der) : 0;
    if (length <= 0) throw DataError("The public key cannot be written");
    const Bytes result(der, der + length);
    OPENSSL_free(der);
    return result;
}

Bytes KeyPair::SharedSecret(ByteView otherPublicKey) const {
    // d2i_PUBKEY advances the pointer it is given, so it gets a separate one.
    const std::uint8_t* from = otherPublicKey.data();
    const Key otherKey(d2i_PUBKEY(nullptr, &from, long(otherPublicKey.size())));
    ERR_clear_error();
    if (!otherKey || !EVP_PKEY_is_a(otherKey.get(), "DH")) throw DataError("The other public key is ill-formed");
    const BIGNUM* prime = m_state->prime.get();
    // Both sides arrive at the same secret only with the same prime and generator.
    if (BN_cmp(GetParameter(otherKey.get(), OSSL_PKEY_PARAM_FFC_P).get(), prime) != 0 ||
        BN_cmp(GetParameter(otherKey.get(), OSSL_PKEY_PARAM_FFC_G).get(), m_state->generator.get()) != 0)
        throw DataError("The other public key belongs to another group");
    const Number publicValue = GetParameter(otherKey.get(), OSSL_PKEY_PARAM_PUB_KEY);
    if (!IsSafePublicValue(publicValue.get(), prime)) throw DataError("The other public key is out of range");

    // With prime 23, generator 5 and secrets 6 and 15, the public values are 8 and 19. 19^6 and
    // 8^15 both leave 2.
    const Number sharedSecret = PowerModulo(publicValue.get(), m_state->secret.get(), prime);
    // BN_bn2bin writes just as many bytes as BN_num_bytes counts. The result can therefore be
    // shorter than the prime.
    Bytes result(std::size_t(BN_num_bytes(sharedSecret.get())));
    BN_bn2bin(sharedSecret.get(), result.data());
    return result;
}
