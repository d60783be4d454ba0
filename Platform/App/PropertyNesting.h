#pragma once
#include <string_view>

namespace App {
/// Whether parsing and freeing a property list, which recurse once for each array or dictionary inside another, could
/// overflow the stack. Lists in XML are judged by the number of their arrays and dictionaries.
bool IsNestedTooDeep(std::string_view bytes);
} // namespace App
