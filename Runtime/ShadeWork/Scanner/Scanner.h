#pragma once
#include "Runtime/ShadeWork/Scanner/Keywords.h"

class ShaderErrors;

namespace ShadeWork {
/// Turns a shader's text into tokens by longest match, without copying or allocating. It counts lines, and handles
/// comments and the directives #line, #warning and #error itself. The text and the error list must outlive it.
class Scanner {
public:
    Scanner(std::string_view text, ShaderErrors& errors) : m_Text(text), m_Errors(errors) {}

    /// Token::End at the end of the text, and after a comment or a directive that never ends.
    Lexeme Next();

    int GetLine() const { return m_Line; }
    ShaderErrors& GetErrors() const { return m_Errors; }
    /// Adds an error at the current line.
    void AddParseError(const char* message);

private:
    char Peek(size_t ahead = 0) const { return m_Position + ahead < m_Text.size() ? m_Text[m_Position + ahead] : 0; }
    char TakeCharacter();
    std::string_view Take(size_t length);
    size_t SkipWhile(size_t ahead, bool (*belongs)(char)) const;
    void CountLine();

    // Each says whether scanning can go on.
    bool SkipToToken();
    bool SkipBlockComment();
    bool ReadMessageDirective(bool isWarning);

    void ReadLineDirective();
    bool TakeDirective(std::string_view name);
    size_t MeasureWord() const;
    size_t MeasureNumber() const;

    Lexeme TakeKeyword(const Keyword& keyword);
    Lexeme ScanColorMaterialMode();
    Lexeme ScanColorMask(size_t length);
    Lexeme ScanWord(size_t length);
    Lexeme ScanString();
    Lexeme ScanBracket();
    Lexeme ScanCharacter();

    std::string_view m_Text;
    ShaderErrors& m_Errors;
    size_t m_Position = 0;
    int m_Line = 1;
    StartCondition m_Condition = kInitial;
};
} // namespace ShadeWork
