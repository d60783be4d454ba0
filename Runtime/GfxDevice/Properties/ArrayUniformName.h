#pragma once
#include <string_view>

/// Whether a GLSL uniform is an array: by its name, or by the size that the driver reports.
inline bool IsArrayUniformName(std::string_view name, int reportedSize, bool* endsWithIndex = nullptr) {
    bool indexed = name.size() >= 4 && name.ends_with("[0]");
    if (endsWithIndex) *endsWithIndex = indexed;
    return indexed || reportedSize > 1;
}
