#pragma once
#include <span>

#include "ScriptCore/Exception.h"
#include "ScriptCore/Stream.h"

namespace Script {

struct CryptographicException : Exception {
    using Exception::Exception;
};

namespace Cryptography {
using ByteSpan = std::span<const uint8_t>;

Bytes MD5(ByteSpan data);
Bytes SHA1(ByteSpan data);
Bytes PBKDF2(ByteSpan password, ByteSpan salt, int iterations, int length); ///< RFC 2898, with HMAC-SHA1

/// Block ciphers in CBC mode with PKCS#7 padding. A secret is the key followed by the initialisation vector.
enum class Cipher { AES128, AES192, AES256, TwoKeyTripleDES };
int GetSecretLength(Cipher cipher);
Bytes Encrypt(Cipher cipher, ByteSpan secret, ByteSpan data);
/// Throws CryptographicException when the padding is wrong, as it almost always is after a wrong key.
Bytes Decrypt(Cipher cipher, ByteSpan secret, ByteSpan data);
} // namespace Cryptography

} // namespace Script
