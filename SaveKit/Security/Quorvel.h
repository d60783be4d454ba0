#pragma once
#include "SaveKit/Security/PelvaneSecurity.h"

/// The ciphers of the legacy save format. They derive by PBKDF1 with SHA-1 and 100 iterations, continued past its first
/// digest. Saves depend on the salts.
namespace UlmarEngine::SaveKit::Quorvel {

class AESEncryptor final : public PasswordEncryptor {
public:
    static constexpr std::string_view kDefaultSalt = "Ulmar old saves";
    AESEncryptor(String password, AESBits bits, Bytes salt = Bytes(kDefaultSalt.begin(), kDefaultSalt.end()));
    AESBits EncryptionBits;

private:
    Cryptography::Cipher GetCipher() const override { return ToCipher(EncryptionBits); }
};

class TripleDESEncryptor final : public PasswordEncryptor {
public:
    static constexpr std::string_view kDefaultSalt = "Ulmar old DES";
    explicit TripleDESEncryptor(String password, Bytes salt = Bytes(kDefaultSalt.begin(), kDefaultSalt.end()));

private:
    Cryptography::Cipher GetCipher() const override { return Cryptography::Cipher::TwoKeyTripleDES; }
};

/// MD5 in hexadecimal, with hyphens between the bytes.
struct MD5Encryptor {
    static String GetMD5(std::span<const uint8_t> data) { return PelvaneSecurity::MD5Core::GetHashString(data, "-"); }
    static String GetMD5(const String& text) { return GetMD5(Encoding::UTF8.GetBytes(text)); }
};

} // namespace UlmarEngine::SaveKit::Quorvel
