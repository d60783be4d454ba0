// The codes in square brackets (Docs/Toolkit.md).
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Text/BrixText.h"
#include "Toolkit/Utilities/BrixMath.h"

namespace UlmarEngine::Brix {

using Text = std::u16string_view;
static constexpr size_t kAlphaDigits = 2, kColorDigits = 6, kColorAndAlphaDigits = 8;

bool BrixText::IsHex(char16_t ch) {
    return (ch >= '0' && ch <= '9') || (ch >= 'a' && ch <= 'f') || (ch >= 'A' && ch <= 'F');
}

static float ParseChannel(const String& text, int offset) {
    // Two digits form one channel: "80" is 8 * 16 + 0 = 128, which gives about 0.5. Both digits
    // must exist, which ParseSymbol makes sure of by counting them first.
    return float(BrixMath::HexToDecimal(text[offset]) * 16 + BrixMath::HexToDecimal(text[offset + 1])) / 255;
}
// The index is that of the opening bracket, whereas the colour parsers take the offset of the
// first digit.
float BrixText::ParseAlpha(const String& text, int index) { return ParseChannel(text, index + 1); }
Color BrixText::ParseColor24(const String& text, int offset) {
    return {ParseChannel(text, offset), ParseChannel(text, offset + 2), ParseChannel(text, offset + 4)};
}
Color BrixText::ParseColor32(const String& text, int offset) {
    Color color = ParseColor24(text, offset);
    color.a = ParseChannel(text, offset + int(kColorDigits));
    return color;
}

String BrixText::EncodeAlpha(float a) {
    // Clamping keeps the result at two digits: an alpha of 1.5 would be 383, and becomes 255.
    return BrixMath::DecimalToHex8(Mathf::Clamp(Mathf::RoundToInt(a * 255), 0, 255));
}
String BrixText::EncodeColor24(const Color& c) {
    // The shift drops the lowest eight bits, which hold alpha. It is done unsigned, because a
    // signed number with its top bit set would be filled up with ones.
    return BrixMath::DecimalToHex24(int(uint32_t(BrixMath::ColorToInt(c)) >> 8));
}
String BrixText::EncodeColor32(const Color& c) { return BrixMath::DecimalToHex32(BrixMath::ColorToInt(c)); }
String BrixText::EncodeColor(const String& text, const Color& c) {
    return FixedTexts::kColoredPrefix + EncodeColor24(c) + "]" + text + FixedTexts::kColoredSuffix;
}

namespace {
using Style = BrixText::Style;

struct Switch {
    Text on, off;
    bool Style::*flag;
};
// The texts include the closing bracket, so "[s]" cannot match the beginning of "[sub]" or
// "[sup]".
constexpr Switch kSwitches[] = {{u"[b]", u"[/b]", &Style::bold},
                                {u"[i]", u"[/i]", &Style::italic},
                                {u"[u]", u"[/u]", &Style::underline},
                                {u"[s]", u"[/s]", &Style::strike},
                                {u"[c]", u"[/c]", &Style::ignoreColor}};
constexpr std::pair<Text, Style::Shift> kShifts[] = {{u"[sub]", Style::kSubscript},
                                                     {u"[sup]", Style::kSuperscript},
                                                     {u"[/sub]", Style::kOnLine},
                                                     {u"[/sup]", Style::kOnLine}};
} // namespace

// These read a code at the beginning of a text and return its length, or 0 if there is none.

static size_t ReadStyleCode(Text text, Style& style) {
    for (const auto& [on, off, flag] : kSwitches) {
        const bool isOn = text.starts_with(on);
        if (!isOn && !text.starts_with(off)) continue;
        // A flag does not count its openings, so one closing code ends the style however often it
        // was opened.
        style.*flag = isOn;
        return (isOn ? on : off).size();
    }
    for (const auto& [code, shift] : kShifts) {
        if (!text.starts_with(code)) continue;
        // There is only one shift at a time: "[sup]" after "[sub]" replaces it, and either closing
        // code returns to the line.
        style.sub = shift;
        return code.size();
    }
    return 0;
}

static size_t ReadLinkCode(Text text) {
    if (text.starts_with(FixedTexts::kLinkEnd)) return FixedTexts::kLinkEnd.size();
    // A start code with nothing behind it is not a link, and stays visible as text.
    if (!text.starts_with(FixedTexts::kLinkStart) || text.size() == FixedTexts::kLinkStart.size()) return 0;
    const size_t bracket = text.find(u']');
    // A link code without a closing bracket takes in the whole rest of the text.
    return bracket == Text::npos ? text.size() : bracket + 1;
}

/// Returns the number of hexadecimal digits between the brackets, or 0 if they enclose anything else.
static size_t CountDigits(Text text) {
    // Counting starts behind the bracket and stops after at most nine characters, so long texts
    // cost nothing. "[ff]" gives 2. "[]" gives 0, and so do nine digits, since the character after
    // the eighth is then not a bracket.
    size_t end = 1;
    while (end < text.size() && end <= kColorAndAlphaDigits && BrixText::IsHex(text[end])) ++end;
    return end < text.size() && text[end] == ']' ? end - 1 : 0;
}

static void PushColor(BetterList<Color>& colors, const Color& color, bool premultiply) {
    colors.Add(premultiply ? color * color.a : color);
}

bool BrixText::ParseSymbol(const String& text, int& index, BetterList<Color>* colors, bool premultiply, Style& style) {
    Text rest = text.View();
    // The conversion turns a negative index into a huge one, so this test rejects it too.
    if (size_t(index) >= rest.size() || rest[size_t(index)] != '[') return false;
    rest.remove_prefix(size_t(index));

    const size_t digits = CountDigits(rest);
    // The two brackets are added to the digits. The branches that do not read digits replace this
    // value.
    size_t length = digits + 2;
    if (digits == kAlphaDigits) {
        mAlpha = ParseAlpha(text, index);
    } else if (digits == kColorDigits) {
        Color color = ParseColor24(text, index + 1);
        // Six digits carry no alpha, so it is taken over from the colour on top of the stack.
        if (colors && colors->size > 0) color.a = (*colors)[colors->size - 1].a;
        if (colors) PushColor(*colors, color, premultiply);
    } else if (digits == kColorAndAlphaDigits) {
        if (colors) PushColor(*colors, ParseColor32(text, index + 1), premultiply);
    } else if (rest.starts_with(FixedTexts::kColorEnd)) {
        // The bottom entry is never popped here, so a surplus closing code is consumed without
        // effect.
        if (colors && colors->size > 1) colors->Pop();
        length = FixedTexts::kColorEnd.size();
    } else {
        // "[b]" and "[c]" also count as one hexadecimal digit, but one digit matches none of the
        // lengths above, so they still get here.
        length = ReadStyleCode(rest, style);
        if (length == 0) length = ReadLinkCode(rest);
    }
    // If nothing was recognised the length is 0, and the index stays where it was.
    index += int(length);
    return length > 0;
}

bool BrixText::ParseSymbol(const String& text, int& index) {
    Style ignored;
    return ParseSymbol(text, index, nullptr, false, ignored);
}

String BrixText::StripSymbols(const String& text) {
    const Text characters = text.View();
    if (characters.find(u'[') == Text::npos) return text;
    std::u16string plain;
    plain.reserve(characters.size());
    // A bracket that begins no code is copied like other characters, so "[1]" survives.
    for (int i = 0; i < std::ssize(characters);)
        if (!ParseSymbol(text, i)) plain += characters[size_t(i++)];
    return String(plain);
}

} // namespace UlmarEngine::Brix
