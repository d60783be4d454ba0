#pragma once
#include <string_view>

namespace App {
/// False for a property list that would end the process:
/// - Parsing and freeing recurse once for each array or dictionary inside another, and could overflow the stack. Lists
///   in XML are judged by the number of their arrays and dictionaries.
/// - The library asserts that no key has a zero byte, as a damaged one may.
bool IsSafeToParse(std::string_view bytes);
} // namespace App
