#pragma once
#include "Runtime/ShadeWork/Scanner/Scanner.h"
#include <optional>

namespace ShadeWork {
/// Ends the parse: the grammar has no error recovery. The message is in the error list already.
struct ParseFailure {};

/// One token of lookahead for a recursive-descent parser. A token is scanned only when it is asked for, so that a
/// message about a statement carries the line on which that statement ends.
class TokenReader {
public:
    TokenReader(std::string_view text, ShaderErrors& errors) : m_Scanner(text, errors) {}

    Token Peek();
    /// Takes the next token if it is this one.
    bool Accept(Token token);
    /// Takes the next token, which must be this one.
    Lexeme Expect(Token token);
    Lexeme Take();

    std::string_view ExpectString() { return Expect(Token::String).text; }
    std::string_view ExpectBracket() { return Expect(Token::Bracket).text; }
    float ExpectNumber() { return Expect(Token::Number).number; }
    int ExpectInteger(); // truncates

    /// Reads an opening brace, statements, and the closing brace.
    template <class ParseStatement> void ParseBlock(ParseStatement parseStatement) {
        Expect(Token::LeftBrace);
        while (!Accept(Token::RightBrace)) parseStatement();
    }

    [[noreturn]] void Fail(const char* message = "syntax error");
    /// At the current line. Parsing goes on.
    void AddError(const char* message);
    ShaderErrors& GetErrors() const { return m_Scanner.GetErrors(); }

private:
    Scanner m_Scanner;
    std::optional<Lexeme> m_Lookahead;
};
} // namespace ShadeWork
