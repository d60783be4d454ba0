#include "Runtime/Core/Hash/MD5.h"
#include "Runtime/Core/Text/Hexadecimal.h"
#include <openssl/evp.h>

bool ComputeMD5(const void* data, size_t length, uint8_t digest[16]) {
    return EVP_Digest(data, length, digest, nullptr, EVP_md5(), nullptr) == 1;
}

std::string MD5ToHexString(const void* data, size_t length) {
    uint8_t digest[16] = {};
    ComputeMD5(data, length, digest);
    return BytesToHexString(digest, sizeof digest);
}
