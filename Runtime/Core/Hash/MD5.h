#pragma once
#include <cstddef>
#include <cstdint>
#include <string>

// Only for what others expect as MD5: it protects nothing.
bool ComputeMD5(const void* data, size_t length, uint8_t digest[16]);
std::string MD5ToHexString(const void* data, size_t length); // 32 lower-case digits
