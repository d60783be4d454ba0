#pragma once
#include <string>

namespace Web {
/// An absolute URL, taken apart as far as loading needs it. Percent escapes are decoded in all parts but `text`.
struct URL {
    std::string text; // without user and password; as it was given when it had none
    std::string scheme, host, path, user, password;

    /// The scheme stays empty when the text is no URL.
    static URL Parse(const std::string& text);
};
} // namespace Web
