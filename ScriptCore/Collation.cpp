// Comparison by the Unicode collation algorithm, with the root locale's rules: the same order in every country.
#include <algorithm>
#include <stdexcept>
#include <unicode/ucol.h>
#include <unicode/ucoleitr.h>

#include "ScriptCore/String.h"

namespace Script {

static const UCollator* Collator() {
    static const UCollator* const collator = [] {
        UErrorCode error = U_ZERO_ERROR;
        UCollator* made = ucol_open("", &error);
        if (U_FAILURE(error)) throw std::runtime_error(std::string("ICU has no collation data: ") + u_errorName(error));
        return made;
    }();
    return collator;
}

int String::Compare(const String& left, const String& right) {
    if (left.m_Text == right.m_Text) return 0;
    if (!left.m_Text || !right.m_Text) return left.m_Text ? 1 : -1;
    return ucol_strcoll(Collator(), left.m_Text->Data(), left.Length(), right.m_Text->Data(), right.Length());
}

namespace {
/// The collation elements of a text. A letter and its accent are two elements, whether the text has them as one
/// character or as two.
class Elements {
public:
    explicit Elements(std::u16string_view text)
        : m_Iterator(ucol_openElements(Collator(), text.data(), int32_t(text.size()), &m_Error)) {}
    ~Elements() { ucol_closeElements(m_Iterator); }
    Elements(const Elements&) = delete;
    int32_t Next() {
        constexpr int32_t kIgnorable = 0; // such as a control character
        int32_t element = kIgnorable;
        while (element == kIgnorable) element = m_Iterator ? ucol_next(m_Iterator, &m_Error) : UCOL_NULLORDER;
        return element;
    }

private:
    UErrorCode m_Error = U_ZERO_ERROR;
    UCollationElements* m_Iterator;
};
} // namespace

static bool IsAscii(std::u16string_view text) {
    return std::ranges::all_of(text, [](char16_t unit) { return unit < 0x80; });
}

bool String::StartsWith(const String& text) const {
    std::u16string_view whole = Text().View(), start = text.Text().View();
    // Fast path: ASCII needs no collator, unless an accent follows the last letter.
    if (whole.size() >= start.size() && IsAscii(start) && IsAscii(whole.substr(0, start.size() + 1)))
        return whole.starts_with(start);
    Elements wholes(whole), starts(start);
    for (int32_t element; (element = starts.Next()) != UCOL_NULLORDER;)
        if (wholes.Next() != element) return false;
    int32_t next = wholes.Next(); // an accent that follows belongs to the last letter: then the two differ
    return next == UCOL_NULLORDER || ucol_primaryOrder(next) != 0 || start.empty();
}

} // namespace Script
