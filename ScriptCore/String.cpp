/*
 * Builds, compares and searches immutable UTF-16 text held in shared, reference-counted blocks.
 * Operations that change nothing often hand back the same block; the others fill a new one before
 * anybody else holds it. Ranges and insertion points pass through CheckRange. A null text has no
 * block: View shows it as empty, while Text and Length throw, so the choice between them decides
 * which operations accept null.
 */
#include "ScriptCore/String.h"

#include <cstring>
#include <new>

#include "ScriptCore/Exception.h"
#include "ScriptCore/List.h"
#include "ScriptCore/Unicode.h"

namespace Script {

// Header and characters share one piece of memory, whose reference count starts at 1. The
// characters are not set here, so each caller must fill them.
Inside::Shared<String::Characters> String::Allocate(size_t length) {
    if (length > INT32_MAX / 2) throw std::bad_alloc();
    auto* text = static_cast<Characters*>(::operator new(sizeof(Characters) + length * sizeof(char16_t)));
    return Inside::Shared(new (text) Characters{1, int32_t(length)});
}
const String::Characters& String::ThrowNull() { throw NullReferenceException(); }

// A null pointer first becomes an empty text, since a string_view needs a valid address, and is
// then made null again.
String::String(const char* utf8) : String(std::string_view(utf8 ? utf8 : "")) {
    if (!utf8) m_Text = {};
}
String::String(std::string_view utf8) : m_Text(Allocate(utf8.size())) {
    char16_t* const out = m_Text->Data();
    // Copies as if the bytes were ASCII and gathers their bits. A single byte from 0x80 up, as in
    // "é" (C3 A9), sets the top bit, and a real conversion replaces the copy.
    uint8_t allBits = 0;
    for (size_t i = 0; i < utf8.size(); ++i) {
        out[i] = uint8_t(utf8[i]);
        allBits |= uint8_t(utf8[i]);
    }
    const bool isAscii = allBits < 0x80;
    if (!isAscii) *this = String(ToUtf16(utf8));
}
String::String(std::u16string_view text) : m_Text(Allocate(text.size())) {
    if (!text.empty()) std::memcpy(m_Text->Data(), text.data(), text.size() * sizeof(char16_t));
}
String::String(char16_t character, int count) {
    if (count < 0) throw ArgumentOutOfRangeException("A text can't have fewer than 0 characters.");
    m_Text = Allocate(size_t(count));
    for (int i = 0; i < count; ++i) m_Text->Data()[i] = character;
}

std::string String::Utf8() const { return ToUtf8(View()); }
int String::GetHashCode() const {
    uint32_t hash = 0;
    // Unsigned arithmetic lets the hash wrap on overflow: "ab" gives 97 * 31 + 98 = 3105. Null and
    // empty text both give 0.
    for (char16_t c : View()) hash = hash * 31 + c;
    return int(hash);
}
char16_t String::operator[](int index) const {
    if (unsigned(index) >= unsigned(Length())) throw IndexOutOfRangeException();
    return m_Text->Data()[index];
}

static std::u16string_view Argument(const String& text) {
    if (text == nullptr) throw ArgumentNullException("A text is missing.");
    return text.View();
}
static size_t CheckRange(const String& text, int start, int& length) {
    // Subtracting start, instead of adding it to length, can't overflow. A negative length passes
    // and then becomes the rest of the text, written back to the caller.
    if (start < 0 || start > text.Length() || length > text.Length() - start)
        throw ArgumentOutOfRangeException("The range is not inside the text.");
    if (length < 0) length = text.Length() - start;
    return size_t(start);
}
String String::Substring(int start, int length) const {
    size_t from = CheckRange(*this, start, length);
    // A range as long as the text must start at 0, so the text itself is shared.
    return length == Length() ? *this : String(View().substr(from, size_t(length)));
}
String String::Remove(int start, int length) const {
    size_t from = CheckRange(*this, start, length);
    return String(std::u16string(View()).erase(from, size_t(length)));
}
String String::Insert(int index, const String& text) const {
    int none = 0;
    return String(std::u16string(View()).insert(CheckRange(*this, index, none), Argument(text)));
}
String String::Replace(const String& what, const String& with) const {
    if (Argument(what).empty()) throw ArgumentException("Replace needs a text to look for.");
    std::u16string_view old = Text().View();
    std::u16string out;
    size_t from = 0;
    // The search goes on behind each match, so inserted text is never searched: "aaa" with "aa"
    // replaced by "b" gives "ba". As what isn't empty, from stays 0 only when nothing matched.
    for (size_t at; (at = old.find(what.View(), from)) != old.npos; from = at + what.View().size())
        out.append(old.substr(from, at - from)).append(with.View());
    return from ? String(out.append(old.substr(from))) : *this;
}
String String::ToLower() const {
    String out(Text().View());
    for (int i = 0; i < out.Length(); ++i) out.m_Text->Data()[i] = Char::ToLower(View()[size_t(i)]);
    return out;
}
String String::ToUpper() const {
    String out(Text().View());
    for (int i = 0; i < out.Length(); ++i) out.m_Text->Data()[i] = Char::ToUpper(View()[size_t(i)]);
    return out;
}

static bool IsOneOf(char16_t c, std::u16string_view characters) {
    return characters.empty() ? Char::IsWhiteSpace(c) : characters.find(c) != characters.npos;
}
String String::Trimmed(std::u16string_view characters, bool start, bool end) const {
    std::u16string_view text = Text().View();
    while (start && !text.empty() && IsOneOf(text.front(), characters)) text.remove_prefix(1);
    while (end && !text.empty() && IsOneOf(text.back(), characters)) text.remove_suffix(1);
    return int(text.size()) == Length() ? *this : String(text);
}
Array<String> String::Split(std::u16string_view separators, int most, bool dropEmpty) const {
    std::u16string_view rest = Text().View();
    Array<String> parts;
    // "a,,b" gives "a", "" and "b", or just "a" and "b" with dropEmpty. With most 2, "a,b,c" gives
    // "a" and "b,c". An empty text gives one empty part, or none with dropEmpty.
    while (parts.Count() < most) {
        while (dropEmpty && !rest.empty() && IsOneOf(rest.front(), separators)) rest.remove_prefix(1);
        if (dropEmpty && rest.empty()) break;
        size_t end = 0;
        while (end < rest.size() && !IsOneOf(rest[end], separators)) ++end;
        bool last = end == rest.size() || parts.Count() == most - 1;
        parts.Add(String(last ? rest : rest.substr(0, end)));
        if (last) break;
        rest.remove_prefix(end + 1);
    }
    return parts;
}
String String::Join(const String& separator, const Array<String>& parts) {
    std::u16string out;
    for (int i = 0; i < parts.Count(); ++i) out.append(i ? separator.View() : u"").append(parts[i].View());
    return String(out);
}

static size_t CheckStart(const String& text, int from) {
    int toEnd = -1;
    return CheckRange(text, from, toEnd);
}
int String::IndexOf(const String& text, int from) const {
    // A failed search returns npos, which the cast to int turns into -1.
    return int(View().find(Argument(text), CheckStart(*this, from)));
}
int String::IndexOf(char16_t character, int from) const { return int(View().find(character, CheckStart(*this, from))); }
int String::LastIndexOf(const String& text) const { return int(Text().View().rfind(Argument(text))); }
int String::LastIndexOf(char16_t character) const { return int(Text().View().rfind(character)); }
bool String::EndsWith(const String& text) const { return Text().View().ends_with(Argument(text)); }

bool String::operator==(const String& other) const {
    if (m_Text == other.m_Text) return true;
    return m_Text && other.m_Text && m_Text->length == other.m_Text->length &&
           !std::memcmp(m_Text->Data(), other.m_Text->Data(), size_t(m_Text->length) * sizeof(char16_t));
}
bool String::operator==(const char* utf8) const {
    if (!utf8 || !m_Text) return !utf8 && !m_Text;
    auto text = View();
    for (size_t i = 0; i < text.size(); ++i) {
        // Bytes compare directly with characters as long as they are ASCII; the first other byte
        // leaves the comparison to a full conversion.
        if (utf8[i] & 0x80) return text == ToUtf16(utf8);
        if (!utf8[i] || text[i] != char16_t(utf8[i])) return false;
    }
    return !utf8[text.size()];
}
bool String::EqualsIgnoreCase(const String& other) const {
    // Past this test, both texts exist and have equal lengths. Inside it, the block pointers are
    // equal only if both are null.
    if (!m_Text || !other.m_Text || Length() != other.Length()) return m_Text == other.m_Text;
    for (size_t i = 0; i < View().size(); ++i)
        if (Char::ToUpper(View()[i]) != Char::ToUpper(other.View()[i])) return false;
    return true;
}

String operator+(const String& left, const String& right) {
    std::u16string_view a = left.View(), b = right.View();
    // An empty operand costs no copy, but null is not returned: null + null gives an empty text.
    if (b.empty() && left.m_Text) return left;
    if (a.empty() && right.m_Text) return right;
    String both;
    both.m_Text = String::Allocate(a.size() + b.size());
    a.copy(both.m_Text->Data(), a.size());
    b.copy(both.m_Text->Data() + a.size(), b.size());
    return both;
}

} // namespace Script
