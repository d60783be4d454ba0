#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace Script {

/// Immutable text in UTF-16, which is what its indices count; literals are UTF-8. Null differs from empty.
class String {
public:
    String() = default;
    String(std::nullptr_t) {}
    String(const char* utf8);
    String(std::string_view utf8);
    explicit String(std::u16string text) : m_Text(std::make_shared<const std::u16string>(std::move(text))) {}

    int Length() const { return int(Text().size()); }
    char16_t operator[](int index) const;
    String Substring(int start, int length = -1) const;
    std::u16string_view View() const { return m_Text ? std::u16string_view(*m_Text) : std::u16string_view(); }
    std::string Utf8() const;

    bool operator==(std::nullptr_t) const { return !m_Text; }
    bool operator==(const String& other) const { return !m_Text == !other.m_Text && View() == other.View(); }
    bool operator==(const char* utf8) const;
    friend String operator+(const String& left, const String& right); ///< null counts as empty

private:
    const std::u16string& Text() const; ///< throws NullReferenceException when there is none
    std::shared_ptr<const std::u16string> m_Text;
};

} // namespace Script
