#pragma once
#include <cstddef>
#include <cstdint>
#include <string>

// For formats that prescribe MD5. It is not secure.
bool ComputeMD5(const void* data, size_t length, uint8_t digest[16]);
std::string MD5ToHexString(const void* data, size_t length); // 32 lower-case digits
