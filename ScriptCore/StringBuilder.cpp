/*
 * Gives bounds-checked access to single characters of a mutable text and inserts other text into
 * it.
 */
#include "ScriptCore/StringBuilder.h"

#include "ScriptCore/Exception.h"

namespace Script {

char16_t& StringBuilder::operator[](int index) {
    if (unsigned(index) >= m_Text.size()) throw IndexOutOfRangeException();
    return m_Text[size_t(index)];
}
StringBuilder& StringBuilder::Insert(int index, const String& text) {
    // An index equal to the length is valid and appends.
    if (unsigned(index) > m_Text.size()) throw ArgumentOutOfRangeException("The place is not inside the text.");
    m_Text.insert(size_t(index), text.View());
    return *this;
}

} // namespace Script
