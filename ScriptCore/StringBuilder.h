#pragma once
#include "ScriptCore/String.h"

namespace Script {

/// Mutable text. Appending many pieces copies each of them once, where String::operator+ copies the whole text.
class StringBuilder {
public:
    explicit StringBuilder(const String& text = nullptr) : m_Text(text.View()) {}

    int Length() const { return int(m_Text.size()); }
    char16_t& operator[](int index);
    StringBuilder& Append(const String& text) { ///< null appends nothing
        m_Text += text.View();
        return *this;
    }
    StringBuilder& Append(char16_t character) {
        m_Text += character;
        return *this;
    }
    StringBuilder& Insert(int index, const String& text);
    String ToString() const { return String(m_Text); }

private:
    std::u16string m_Text;
};

} // namespace Script
