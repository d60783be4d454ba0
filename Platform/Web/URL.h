#pragma once
#include <string>

namespace Web {
/// The parts of an absolute URL that loading needs. Percent escapes are decoded in all of them but `text`.
struct URL {
    std::string text; // the URL without user and password
    std::string scheme, host, path, user, password;

    /// The scheme stays empty when the text is no URL.
    static URL Parse(const std::string& text);
};
} // namespace Web
