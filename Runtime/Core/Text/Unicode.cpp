#include "Runtime/Core/Text/Unicode.h"
#include <climits>
#include <unicode/ustring.h>

/// Convert is u_strFromUTF8 or the reverse.
template <class From, class To, class Convert>
static bool ConvertText(std::basic_string_view<From> from, size_t longest, std::basic_string<To>& to, Convert convert) {
    to.clear();
    if (longest > INT_MAX) return false;
    to.resize(longest);
    int32_t length = 0;
    UErrorCode error = U_ZERO_ERROR;
    convert(to.data(), int32_t(longest), &length, from.data(), int32_t(from.size()), &error);
    to.resize(U_SUCCESS(error) ? size_t(length) : 0);
    return U_SUCCESS(error);
}

bool ConvertUTF8ToUTF16(std::string_view utf8, std::u16string& utf16) {
    return ConvertText(utf8, utf8.size(), utf16, u_strFromUTF8);
}
bool ConvertUTF16ToUTF8(std::u16string_view utf16, std::string& utf8) {
    return ConvertText(utf16, utf16.size() * 3, utf8, u_strToUTF8);
}
