#pragma once
#include <string>
#include <string_view>

#include "ScriptCore/Inside/Shared.h"

namespace Script {

template <class T> class Array;

/// Immutable text in UTF-16, indexed by code unit; literals are UTF-8. Null differs from empty: a null text can be
/// compared, joined and printed, and any other use throws NullReferenceException.
class String {
public:
    String() = default;
    String(std::nullptr_t) {}
    String(const char* utf8);
    String(std::string_view utf8);
    String(const std::string& utf8) : String(std::string_view(utf8)) {}
    explicit String(std::u16string_view text);
    explicit String(char16_t character, int count = 1);

    int Length() const { return Text().length; }
    char16_t operator[](int index) const;
    std::u16string_view View() const { return m_Text ? m_Text->View() : std::u16string_view(); }
    std::string Utf8() const;
    int GetHashCode() const;

    String Substring(int start, int length = -1) const; ///< length -1 means up to the end
    String Remove(int start, int length = -1) const;
    String Insert(int index, const String& text) const;
    String Replace(const String& what, const String& with) const;
    String ToLower() const;
    String ToUpper() const;

    // No characters, or no separators, means white space.
    String Trim(std::u16string_view characters = {}) const { return Trimmed(characters, true, true); }
    String TrimStart(std::u16string_view characters = {}) const { return Trimmed(characters, true, false); }
    String TrimEnd(std::u16string_view characters = {}) const { return Trimmed(characters, false, true); }
    /// Splits at each of the separators. At most `most` parts: the last one holds the unsplit rest.
    Array<String> Split(std::u16string_view separators = {}, int most = INT32_MAX, bool dropEmpty = false) const;
    static String Join(const String& separator, const Array<String>& parts);

    int IndexOf(const String& text, int from = 0) const; ///< -1 when there is none
    int IndexOf(char16_t character, int from = 0) const;
    int LastIndexOf(const String& text) const;
    int LastIndexOf(char16_t character) const;
    bool Contains(const String& text) const { return IndexOf(text) >= 0; }
    bool StartsWith(const String& text) const; ///< by the rules of Compare: "é" doesn't start with "e"
    bool EndsWith(const String& text) const;

    bool operator==(std::nullptr_t) const { return !m_Text; }
    bool operator==(const String& other) const;
    bool operator==(const char* utf8) const;
    bool EqualsIgnoreCase(const String& other) const;
    /// Alphabetical order ("a", "A", "ä", "b"), the same in every country; null comes first. Returns a number below, at
    /// or above 0.
    static int Compare(const String& left, const String& right);
    static bool IsNullOrEmpty(const String& text) { return text.View().empty(); }

    friend String operator+(const String& left, const String& right);
    String& operator+=(const String& right) { return *this = *this + right; }

private:
    struct Characters { // a header; the UTF-16 units follow it in memory
        std::atomic<int32_t> references;
        int32_t length;
        char16_t* Data() const { return reinterpret_cast<char16_t*>(const_cast<Characters*>(this) + 1); }
        std::u16string_view View() const { return {Data(), size_t(length)}; }
        static void Free(Characters* text) { ::operator delete(text); }
    };
    static Inside::Shared<Characters> Allocate(size_t length);
    const Characters& Text() const { return m_Text ? *m_Text : ThrowNull(); }
    [[noreturn]] static const Characters& ThrowNull();
    String Trimmed(std::u16string_view characters, bool start, bool end) const;

    Inside::Shared<Characters> m_Text;
};

} // namespace Script
