/*
 * Hands tokens from the scanner to the parser, with at most one waiting in m_Lookahead: Peek fills
 * it, Accept and Take empty it, and an Accept that returns false leaves it for the next call.
 */
#include "Runtime/ShadeWork/Parser/TokenReader.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/Math/FloatToInt.h"

namespace ShadeWork {
Token TokenReader::Peek() {
    if (!m_Lookahead) m_Lookahead = m_Scanner.Next();
    return m_Lookahead->token;
}

bool TokenReader::Accept(Token token) {
    if (Peek() != token) return false;
    m_Lookahead.reset();
    return true;
}

Lexeme TokenReader::Expect(Token token) {
    if (Peek() != token) Fail();
    return Take();
}

Lexeme TokenReader::Take() {
    Peek();
    Lexeme lexeme = *m_Lookahead;
    m_Lookahead.reset();
    return lexeme;
}

int TokenReader::ExpectInteger() { return FloatToInt(ExpectNumber()); }

// The message is recorded before the throw, as ParseFailure carries none.
void TokenReader::Fail(const char* message) {
    m_Scanner.AddParseError(message);
    throw ParseFailure();
}

void TokenReader::AddError(const char* message) { GetErrors().AddError(message, m_Scanner.GetLine(), false); }
} // namespace ShadeWork
