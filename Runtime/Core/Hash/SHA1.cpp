#include "Runtime/Core/Hash/SHA1.h"
#include "Runtime/Core/Text/Hexadecimal.h"
#include <openssl/sha.h>

std::string SHA1ToHexString(const void* data, size_t length) {
    unsigned char digest[SHA_DIGEST_LENGTH];
    SHA1(static_cast<const unsigned char*>(data), length, digest);
    return BytesToHexString(digest, sizeof digest);
}
