#pragma once
#include <string_view>

/// Whether a GLSL uniform is an array: its name ends with "[0]", or the driver reports more than one element.
inline bool IsArrayUniformName(std::string_view name, int reportedSize, bool* endsWithIndex = nullptr) {
    bool indexed = name.size() >= 4 && name.ends_with("[0]");
    if (endsWithIndex) *endsWithIndex = indexed;
    return indexed || reportedSize > 1;
}
