/*
 * Encrypts and decrypts with keys derived from a password, and adds the XOR and MD5 helpers.
 * Encrypt and Decrypt both go through DeriveSecret, which runs the derivation that the subclass
 * constructor passed to the base, for the length that GetCipher's cipher needs. The two formats
 * differ in that derivation, so data can be read back only with the same class, password, salt and
 * key size.
 */
#include "SaveKit/Security/Quorvel.h"
#include "ScriptCore/Base64.h"

namespace UlmarEngine::SaveKit {
using Cryptography::ByteSpan;

Cryptography::Cipher PasswordEncryptor::ToCipher(AESBits bits) {
    switch (bits) {
    case AESBits::BITS128: return Cryptography::Cipher::AES128;
    case AESBits::BITS192: return Cryptography::Cipher::AES192;
    case AESBits::BITS256: return Cryptography::Cipher::AES256;
    }
    // Reached only if the enum holds a number outside its three names, for example after a cast.
    throw ArgumentException("AES has keys of 128, 192 or 256 bits.");
}

Bytes PasswordEncryptor::DeriveSecret() const {
    constexpr int kShortestSalt = 8;
    if (Password == nullptr)
        throw ArgumentNullException("There is no password. Set one in the save kit's defaults or settings.");
    if (Salt.Count() < kShortestSalt) throw ArgumentException("A salt has at least 8 bytes.");
    return m_Derive(Encoding::UTF8.GetBytes(Password), Salt, Cryptography::GetSecretLength(GetCipher()));
}

Bytes PasswordEncryptor::Encrypt(ByteSpan data) const {
    return Cryptography::Encrypt(GetCipher(), DeriveSecret(), data);
}
Bytes PasswordEncryptor::Decrypt(ByteSpan data) const {
    return Cryptography::Decrypt(GetCipher(), DeriveSecret(), data);
}
String PasswordEncryptor::Encrypt(const String& text) const {
    return ToBase64String(Encrypt(Encoding::Unicode.GetBytes(text)));
}
String PasswordEncryptor::Decrypt(const String& base64) const {
    return Encoding::Unicode.GetString(Decrypt(FromBase64String(base64)));
}

// ---- the current format's

namespace PelvaneSecurity {
static Bytes Derive(ByteSpan password, ByteSpan salt, int length) {
    // Part of the format: another count derives another key, and existing saves no longer decrypt.
    constexpr int kIterations = 50;
    return Cryptography::PBKDF2(password, salt, kIterations, length);
}

AESEncryptor::AESEncryptor(String password, AESBits bits, Bytes salt)
    : PasswordEncryptor(password, std::move(salt), Derive),
      EncryptionBits(bits) {}

Bytes Obfuscator::Obfuscate(Bytes data, const String& key) {
    // Empty data returns before the key is checked, so it needs no password.
    if (data.empty()) return data;
    if (String::IsNullOrEmpty(key))
        throw IndexOutOfRangeException("Obfuscating needs a password. Set one in the save kit's defaults or settings.");
    const Bytes keyBytes = Encoding::Unicode.GetBytes(key);
    // The key repeats over the data. A key of two characters has four bytes in UTF-16, so data
    // byte 5 is combined with key byte 1.
    for (int i = 0; i < data.Count(); ++i) data[i] ^= keyBytes[i % keyBytes.Count()];
    return data;
}

String MD5Core::GetHashString(ByteSpan data, const char* separator) {
    constexpr const char* kDigits = "0123456789ABCDEF";
    std::string text;
    // The separator goes before each byte but the first: 0x0A and 0xFF with "-" give "0A-FF".
    for (uint8_t byte : GetHash(data))
        text += (text.empty() ? "" : separator) + std::string{kDigits[byte / 16], kDigits[byte % 16]};
    return text;
}
} // namespace PelvaneSecurity

// ---- the legacy format's

namespace Quorvel {
/// PBKDF1, continued past its first digest: each further block is the digest of its number, in decimal digits, before
/// the seed.
static Bytes Derive(ByteSpan password, ByteSpan salt, int length) {
    constexpr int kIterations = 100;
    Bytes seed(password.begin(), password.end());
    seed.insert(seed.end(), salt.begin(), salt.end());
    // Starts at 1 and so hashes 99 times; the hash below is the hundredth.
    for (int i = 1; i < kIterations; ++i) seed = Cryptography::SHA1(seed);

    Bytes derived = Cryptography::SHA1(seed);
    // Blocks hash the seed, which is the 99th digest, and not the first 20 bytes of the result.
    // For a length of 48, blocks 1 and 2 bring 20 bytes to 60, and the resize cuts them to 48.
    for (int block = 1; derived.Count() < length; ++block) {
        Bytes numbered = Encoding::ASCII.GetBytes(std::to_string(block));
        numbered.AddRange(seed);
        derived.AddRange(Cryptography::SHA1(numbered));
    }
    derived.resize(size_t(length));
    return derived;
}

AESEncryptor::AESEncryptor(String password, AESBits bits, Bytes salt)
    : PasswordEncryptor(password, std::move(salt), Derive),
      EncryptionBits(bits) {}

TripleDESEncryptor::TripleDESEncryptor(String password, Bytes salt)
    : PasswordEncryptor(password, std::move(salt), Derive) {}
} // namespace Quorvel

} // namespace UlmarEngine::SaveKit
