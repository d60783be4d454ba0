#pragma once
#include <cstddef>
#include <string>

std::string SHA1ToHexString(const void* data, size_t length); // 40 lower-case digits
