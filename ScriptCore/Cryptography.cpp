/*
 * Hashes, derives keys and encrypts through OpenSSL, with whole buffers in and out and nothing
 * kept between calls. OpenSSL's failures go through Require, which throws them as
 * CryptographicException. Encrypt and Decrypt are both Run with a different flag, and Run takes a
 * secret of exactly the length that GetSecretLength gives.
 */
#include "ScriptCore/Cryptography.h"

#include <memory>
#include <openssl/err.h>
#include <openssl/evp.h>

namespace Script::Cryptography {

static void Require(bool hasWorked, const char* failure = "The cryptography library has failed.") {
    if (hasWorked) return;
    ERR_clear_error(); // the next caller on this thread would take it for an error of its own
    throw CryptographicException(failure);
}

static Bytes Digest(const EVP_MD* kind, ByteSpan data) {
    // The algorithm sets the size: 16 bytes for MD5, 20 for SHA-1.
    Bytes digest(size_t(EVP_MD_get_size(kind)));
    Require(EVP_Digest(data.data(), data.size(), digest.data(), nullptr, kind, nullptr));
    return digest;
}
Bytes MD5(ByteSpan data) { return Digest(EVP_md5(), data); }
Bytes SHA1(ByteSpan data) { return Digest(EVP_sha1(), data); }

Bytes PBKDF2(ByteSpan password, ByteSpan salt, int iterations, int length) {
    Bytes derived(static_cast<size_t>(length));
    Require(PKCS5_PBKDF2_HMAC_SHA1(reinterpret_cast<const char*>(password.data()), int(password.size()), salt.data(),
                                   int(salt.size()), iterations, length, derived.data()));
    return derived;
}

static const EVP_CIPHER* Find(Cipher cipher) {
    // Indexed by the enumerator's value, so the order must be that of Cipher.
    constexpr const EVP_CIPHER* (*kCiphers[])() = {EVP_aes_128_cbc, EVP_aes_192_cbc, EVP_aes_256_cbc, EVP_des_ede_cbc};
    return kCiphers[int(cipher)]();
}

// For AES256 this is 32 bytes of key and 16 of vector, 48 in all; for TwoKeyTripleDES it is 16 + 8
// = 24.
int GetSecretLength(Cipher cipher) {
    return EVP_CIPHER_get_key_length(Find(cipher)) + EVP_CIPHER_get_iv_length(Find(cipher));
}

static Bytes Run(Cipher cipher, ByteSpan secret, ByteSpan data, bool encrypts) {
    if (int(secret.size()) != GetSecretLength(cipher)) throw ArgumentException("The secret doesn't fit the cipher.");
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> context(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    const uint8_t* vector = secret.data() + EVP_CIPHER_get_key_length(Find(cipher));
    Require(context && EVP_CipherInit_ex(context.get(), Find(cipher), nullptr, secret.data(), vector, encrypts));

    // Padding is added even to full blocks, so 16 bytes of AES input become 32 of output. The
    // buffer needs room beyond the data's size.
    Bytes output(data.size() + EVP_MAX_BLOCK_LENGTH);
    int length = 0, lastLength = 0;
    Require(EVP_CipherUpdate(context.get(), output.data(), &length, data.data(), int(data.size())));
    // Writes the last block behind what the update wrote. When decrypting, this is the step that
    // checks the padding, hence the message.
    Require(EVP_CipherFinal_ex(context.get(), output.data() + length, &lastLength),
            "The data can't be decrypted: the password is wrong, or the data is damaged.");
    output.resize(size_t(length + lastLength));
    return output;
}
Bytes Encrypt(Cipher cipher, ByteSpan secret, ByteSpan data) { return Run(cipher, secret, data, true); }
Bytes Decrypt(Cipher cipher, ByteSpan secret, ByteSpan data) { return Run(cipher, secret, data, false); }

} // namespace Script::Cryptography
