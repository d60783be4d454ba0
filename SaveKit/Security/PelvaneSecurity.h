#pragma once
#include "SaveKit/Security/PasswordEncryptor.h"
#include "ScriptCore/Encoding.h"

/// The ciphers of the current save format.
namespace UlmarEngine::SaveKit::PelvaneSecurity {

/// Derives by PBKDF2 with HMAC-SHA1 and 50 iterations.
class AESEncryptor final : public PasswordEncryptor {
public:
    static constexpr std::string_view kDefaultSalt = "Ulmar save salt"; ///< stored saves depend on it
    AESEncryptor(String password, AESBits bits, Bytes salt = Bytes(kDefaultSalt.begin(), kDefaultSalt.end()));
    AESBits EncryptionBits;

private:
    Cryptography::Cipher GetCipher() const override { return ToCipher(EncryptionBits); }
};

struct Obfuscator {
    static Bytes Obfuscate(Bytes data, const String& key); ///< XOR with the key's UTF-16, which also undoes it
};

struct MD5Core {
    static Bytes GetHash(std::span<const uint8_t> data) { return Cryptography::MD5(data); }
    static Bytes GetHash(const String& text, const Encoding& encoding = Encoding::UTF8) {
        return GetHash(encoding.GetBytes(text));
    }
    static String GetHashString(std::span<const uint8_t> data,
                                const char* separator = ""); ///< in upper-case hexadecimal
    static String GetHashString(const String& text, const Encoding& encoding = Encoding::UTF8) {
        return GetHashString(encoding.GetBytes(text));
    }
};

struct MD5Encryptor {
    static String GetMD5(const auto& bytesOrText) { return MD5Core::GetHashString(bytesOrText); }
};

} // namespace UlmarEngine::SaveKit::PelvaneSecurity
