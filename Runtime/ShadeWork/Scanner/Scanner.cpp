#include "Runtime/ShadeWork/Scanner/Scanner.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Core/Text/Numbers.h"
#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/GfxDevice/RenderStates.h"
#include <algorithm>
#include <climits>

namespace ShadeWork {
static constexpr size_t kMaxLineDigits = 255;

static bool IsDigit(char c) { return c >= '0' && c <= '9'; }
static bool IsBlank(char c) { return c == ' ' || c == '\t'; }
static bool IsLineBreak(char c) { return c == '\n' || c == '\r'; }
static bool IsInLine(char c) { return !IsLineBreak(c); }
static bool IsInMessage(char c) { return c != 0 && IsInLine(c); }
static bool StartsWord(char c) { return (ToLower(c) >= 'a' && ToLower(c) <= 'z') || c == '_' || c == '#'; }
static bool IsInWord(char c) { return StartsWord(c) || IsDigit(c); }
static bool IsInBracket(char c) { return IsInWord(c) || c == ' ' || c == '(' || c == ')' || c == ',' || c == '.'; }

static int GetColorMaskBit(char letter) {
    switch (ToLower(letter)) {
    case 'r': return kWriteRed;
    case 'g': return kWriteGreen;
    case 'b': return kWriteBlue;
    case 'a': return kWriteAlpha;
    default: return 0;
    }
}
static bool IsInColorMask(char c) { return c == '0' || GetColorMaskBit(c) != 0; }

Lexeme Scanner::Next() {
    if (m_Condition == kColorMaterialMode) return ScanColorMaterialMode();
    if (!SkipToToken()) {
        m_Position = m_Text.size();
        return {};
    }

    size_t word = MeasureWord(), number = MeasureNumber();
    if (m_Condition == kColorMaskBits) {
        size_t mask = SkipWhile(0, IsInColorMask);
        if (mask > 0 && mask >= std::max(word, number)) return ScanColorMask(mask);
    }
    if (word > 0) return ScanWord(word);
    if (number > 0) {
        // "2D" and "3D"
        if (const Keyword* keyword = FindKeyword(m_Text.substr(m_Position, 2), m_Condition))
            return TakeKeyword(*keyword);
        return {.token = Token::Number, .number = SimpleStringToFloat(Take(number))};
    }
    if (Peek() == '"') return ScanString();
    if (Peek() == '[') return ScanBracket();
    return ScanCharacter();
}

void Scanner::AddParseError(const char* message) {
    m_Errors.AddError(FormatString("Parse error: %s", message), m_Line, false);
}

char Scanner::TakeCharacter() { return m_Position < m_Text.size() ? m_Text[m_Position++] : 0; }

std::string_view Scanner::Take(size_t length) {
    std::string_view taken = m_Text.substr(m_Position, length);
    m_Position += taken.size();
    return taken;
}

/// The offset, from `ahead` on, of the first character that does not belong.
size_t Scanner::SkipWhile(size_t ahead, bool (*belongs)(char)) const {
    while (m_Position + ahead < m_Text.size() && belongs(m_Text[m_Position + ahead])) ++ahead;
    return ahead;
}

void Scanner::CountLine() {
    if (m_Line < INT_MAX) ++m_Line;
}

bool Scanner::SkipToToken() {
    while (m_Position < m_Text.size()) {
        char c = Peek();
        if (IsBlank(c)) {
            Take(1);
        } else if (IsLineBreak(c)) {
            bool isPair = IsLineBreak(Peek(1)) && Peek(1) != c;
            Take(isPair ? 2 : 1);
            CountLine();
        } else if (c == '/' && Peek(1) == '/') {
            Take(SkipWhile(0, IsInLine));
        } else if (c == '/' && Peek(1) == '*') {
            if (!SkipBlockComment()) return false;
        } else if (TakeDirective("#line")) {
            ReadLineDirective();
        } else if (TakeDirective("#warning")) {
            if (!ReadMessageDirective(true)) return false;
        } else if (TakeDirective("#error")) {
            if (!ReadMessageDirective(false)) return false;
        } else {
            return true;
        }
    }
    return false;
}

// Comments nest. The character after a star or a slash is looked at only as the other half of a delimiter, so a line
// break there goes uncounted.
bool Scanner::SkipBlockComment() {
    Take(2);
    size_t depth = 1;
    while (char c = TakeCharacter()) {
        if (IsLineBreak(c)) CountLine();
        if (c == '\r' && Peek() == '\n') Take(1);
        if (c == '*') {
            while (c == '*') c = TakeCharacter();
            if (c == '/' && --depth == 0) return true;
        }
        if (c == '/' && TakeCharacter() == '*') ++depth;
    }
    AddParseError("Block comment not closed (EOF in comment)");
    return false;
}

bool Scanner::TakeDirective(std::string_view name) {
    if (Peek() != '#' || m_Text.substr(m_Position, MeasureWord()) != name) return false;
    Take(name.size());
    return true;
}

// The line break that ends the directive is not counted: the number is that of the next line.
void Scanner::ReadLineDirective() {
    char digits[kMaxLineDigits + 1] = {};
    for (size_t count = 0;;) {
        char c = TakeCharacter();
        if (IsBlank(c)) continue;
        if (!IsDigit(c) || count == kMaxLineDigits) break;
        digits[count++] = c;
    }
    m_Line = StringToInt(digits);
}

bool Scanner::ReadMessageDirective(bool isWarning) {
    Take(SkipWhile(0, IsBlank));
    std::string_view message = Take(SkipWhile(0, IsInMessage));
    if (message.empty() || !IsLineBreak(TakeCharacter())) {
        AddParseError(isWarning ? "#warning not terminated" : "#error not terminated");
        return false;
    }
    m_Errors.AddError(std::string(message), m_Line, isWarning);
    return true;
}

size_t Scanner::MeasureWord() const { return StartsWord(Peek()) ? SkipWhile(1, IsInWord) : 0; }

size_t Scanner::MeasureNumber() const {
    size_t start = Peek() == '-' ? 1 : 0;
    bool hasDigits = IsDigit(Peek(start)) || (Peek(start) == '.' && IsDigit(Peek(start + 1)));
    if (!hasDigits) return 0;
    size_t point = SkipWhile(start, IsDigit);
    return Peek(point) == '.' ? SkipWhile(point + 1, IsDigit) : point;
}

Lexeme Scanner::TakeKeyword(const Keyword& keyword) {
    Take(keyword.word.size());
    if (keyword.next != kSameCondition) m_Condition = keyword.next;
    return {keyword.token, keyword.value};
}

// Everything up to one of the two modes is skipped, even in the middle of a word or a comment.
Lexeme Scanner::ScanColorMaterialMode() {
    for (; m_Position < m_Text.size(); ++m_Position)
        for (std::string_view mode : {"emission", "ambientanddiffuse"})
            if (StrICmp(m_Text.substr(m_Position, mode.size()), mode) == 0)
                return TakeKeyword(*FindKeyword(mode, kColorMaterialMode));
    return {};
}

Lexeme Scanner::ScanColorMask(size_t length) {
    int mask = 0;
    for (char letter : Take(length)) mask |= GetColorMaskBit(letter);
    m_Condition = kInitial;
    return {Token::ColorMaskBits, mask};
}

Lexeme Scanner::ScanWord(size_t length) {
    const Keyword* keyword = FindKeyword(m_Text.substr(m_Position, length), m_Condition);
    if (!keyword) return {.token = Token::Identifier, .text = Take(length)};

    Lexeme lexeme = TakeKeyword(*keyword);
    constexpr std::string_view kAlpha = " alpha";
    if (lexeme.token == Token::CombinerSource && StrICmp(m_Text.substr(m_Position, kAlpha.size()), kAlpha) == 0) {
        Take(kAlpha.size());
        lexeme.value |= kCombinerSourceAlpha;
    }
    return lexeme;
}

Lexeme Scanner::ScanString() {
    size_t close = m_Text.find('"', m_Position + 1);
    if (close == std::string_view::npos) return ScanCharacter();

    std::string_view text = m_Text.substr(m_Position + 1, close - m_Position - 1);
    m_Position = close + 1;
    m_Line = int(std::min<int64_t>(m_Line + std::ranges::count(text, '\n'), INT_MAX));
    return {.token = Token::String, .text = text};
}

Lexeme Scanner::ScanBracket() {
    size_t close = SkipWhile(1, IsInBracket);
    if (!StartsWord(Peek(1)) || Peek(close) != ']') return ScanCharacter();
    return {.token = Token::Bracket, .text = Take(close + 1).substr(1, close - 1)};
}

Lexeme Scanner::ScanCharacter() {
    auto token = Token(uint8_t(TakeCharacter()));
    if (token == Token::RightBrace && (m_Condition & (kTextureBlock | kFogBlock | kStencilBlock)))
        m_Condition = kInitial;
    return {token};
}
} // namespace ShadeWork
