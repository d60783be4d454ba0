#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/Cryptography.h"

namespace UlmarEngine::SaveKit {

enum class AESBits { BITS128, BITS192, BITS256 };

/// A block cipher whose key and initialisation vector are both derived from a password and a salt, anew for each call.
/// So equal data encrypts to equal bytes, and nothing shows that bytes were changed: it keeps a player from reading a
/// save, not an attacker from forging one.
class PasswordEncryptor {
public:
    String Password;
    Bytes Salt; ///< at least 8 bytes

    Bytes Encrypt(std::span<const uint8_t> data) const;
    Bytes Decrypt(std::span<const uint8_t> data) const; ///< throws CryptographicException for a wrong password
    String Encrypt(const String& text) const;           ///< encrypts UTF-16, and returns Base64
    String Decrypt(const String& base64) const;

protected:
    using Derivation = Bytes (*)(std::span<const uint8_t> password, std::span<const uint8_t> salt, int length);
    PasswordEncryptor(String password, Bytes salt, Derivation derive)
        : Password(password),
          Salt(std::move(salt)),
          m_Derive(derive) {}
    ~PasswordEncryptor() = default;
    virtual Cryptography::Cipher GetCipher() const = 0;
    static Cryptography::Cipher ToCipher(AESBits bits); ///< throws ArgumentException for an unknown value

private:
    Bytes DeriveSecret() const;
    Derivation m_Derive;
};

} // namespace UlmarEngine::SaveKit
