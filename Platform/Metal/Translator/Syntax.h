#pragma once
#include <span>
#include <string>
#include <vector>

// The outline of Metal source: tokens, declarations and variables. All views point into the source.

namespace Mtl::Syntax {
/// Thrown where source can't be translated.
struct Mistake {
    std::string message;
};

/// A word, or one other character.
struct Token {
    std::string_view space; // the blanks and comments before it
    std::string_view text;
};
using Tokens = std::span<const Token>;
std::vector<Token> Tokenize(std::string_view source);

/// The text of a token; empty beyond the end.
inline std::string_view At(Tokens tokens, size_t index) { return index < tokens.size() ? tokens[index].text : ""; }
/// The tokens between the bracket at the index and the one that closes it.
Tokens GetBracketed(Tokens tokens, size_t open);
/// Splits at the commas outside of brackets.
std::vector<Tokens> SplitList(Tokens tokens);

struct Declaration {
    enum Kind { kDirective, kStructure, kFunction, kOther };
    Kind kind;
    Tokens tokens; // all of it
    Tokens body;   // inside the braces
};
std::vector<Declaration> SplitDeclarations(Tokens tokens);

/// A member or a parameter: "constant T& name[size] [[attribute(index)]]".
struct Variable {
    std::string_view type, name;
    int arraySize = 0; // 0 for no array
    std::string_view attribute;
    int index = 0;
};
Variable ParseVariable(Tokens tokens);
} // namespace Mtl::Syntax
