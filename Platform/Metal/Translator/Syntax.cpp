/*
 * Cuts Metal source into tokens, groups the tokens into declarations, and reads a member or
 * parameter out of its tokens. Declarations and variables are views of the token list or the
 * source, so both have to outlive them. Structure is found by counting bracket depth and looking
 * at a few tokens, with no grammar behind it. Input that doesn't fit ends in a thrown Mistake.
 */
#include "Platform/Metal/Translator/Syntax.h"
#include <algorithm>
#include <charconv>

namespace Mtl::Syntax {
static bool IsWordCharacter(char c) { return isalnum(static_cast<unsigned char>(c)) || c == '_'; }

// Returns the position of the next character that is neither blank nor in a comment, or the
// source's size. Blanks and comments can alternate, hence the loop. A block comment that is never
// closed reaches to the end.
static size_t SkipSpace(std::string_view source, size_t position) {
    while (true) {
        position = std::min(source.find_first_not_of(" \t\r\n", position), source.size());
        const std::string_view rest = source.substr(position);
        if (rest.starts_with("//"))
            position = std::min(source.find('\n', position), source.size());
        else if (rest.starts_with("/*"))
            position = std::min(source.find("*/", position + 2), source.size() - 2) + 2;
        else
            return position;
    }
}

std::vector<Token> Tokenize(std::string_view source) {
    std::vector<Token> tokens;
    size_t start = SkipSpace(source, 0);
    while (start < source.size()) {
        // Digits and underscores belong to words, and other characters stand alone: "1.5" becomes
        // three tokens, and "[[" becomes two.
        size_t end = start + 1;
        while (IsWordCharacter(source[start]) && end < source.size() && IsWordCharacter(source[end])) ++end;
        tokens.push_back({source.substr(0, start), source.substr(start, end - start)});
        source.remove_prefix(end);
        start = SkipSpace(source, 0);
    }
    return tokens;
}

static int GetDepthChange(const Token& token) {
    const char c = token.text[0];
    return (c == '(' || c == '[' || c == '{') - (c == ')' || c == ']' || c == '}');
}

// Both brackets are left out of the result. For "(a, b)" with open at 0, the depth is back at 0
// when i is 4, which gives the 3 tokens from index 1.
Tokens GetBracketed(Tokens tokens, size_t open) {
    if (open >= tokens.size() || GetDepthChange(tokens[open]) != 1) throw Mistake{"an opening bracket is missing"};
    int depth = 0;
    for (size_t i = open; i < tokens.size(); ++i) {
        depth += GetDepthChange(tokens[i]);
        if (depth == 0) return tokens.subspan(open + 1, i - open - 1);
    }
    throw Mistake{"a bracket is never closed"};
}

std::vector<Tokens> SplitList(Tokens tokens) {
    std::vector<Tokens> items;
    size_t start = 0;
    int depth = 0;
    for (size_t i = 0; i < tokens.size(); ++i) {
        depth += GetDepthChange(tokens[i]);
        if (depth != 0 || tokens[i].text != ",") continue;
        items.push_back(tokens.subspan(start, i - start));
        start = i + 1;
    }
    // Nothing after the last comma means no further item, so an empty list has none.
    if (start < tokens.size()) items.push_back(tokens.subspan(start));
    return items;
}

static Declaration ParseDeclaration(Tokens tokens) {
    if (tokens[0].text == "#") {
        // A directive has no closing token. It ends before the first token that has a line break
        // in the space ahead of it.
        size_t end = 1;
        while (end < tokens.size() && tokens[end].space.find('\n') == std::string_view::npos) ++end;
        return {Declaration::kDirective, tokens.first(end), {}};
    }
    Tokens body;
    for (size_t i = 0; i < tokens.size(); ++i) {
        if (tokens[i].text == ";")
            return {tokens[0].text == "struct" ? Declaration::kStructure : Declaration::kOther, tokens.first(i + 1),
                    body};
        if (GetDepthChange(tokens[i]) != 1) continue;
        // A brace right after ")" opens a function's body, which ends the declaration without a
        // semicolon. Other brackets are stepped over, so that the semicolons inside a structure
        // don't end it.
        const bool isFunctionBody = tokens[i].text == "{" && At(tokens, i - 1) == ")";
        body = GetBracketed(tokens, i);
        i += body.size() + 1;
        if (isFunctionBody) return {Declaration::kFunction, tokens.first(i + 1), body};
    }
    throw Mistake{"the declaration that begins with '" + std::string(tokens[0].text) + "' has no end"};
}

std::vector<Declaration> SplitDeclarations(Tokens tokens) {
    std::vector<Declaration> declarations;
    while (!tokens.empty()) {
        const Declaration declaration = ParseDeclaration(tokens);
        // Drops a lone semicolon, such as one after a function's body.
        if (tokens[0].text != ";") declarations.push_back(declaration);
        tokens = tokens.subspan(declaration.tokens.size());
    }
    return declarations;
}

static int ParseCount(std::string_view text) {
    constexpr unsigned kLargest = 4096;
    unsigned count = 0;
    // The whole token has to be a number, so a named constant or an empty token fails.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), count);
    if (error != std::errc() || end != text.data() + text.size() || count > kLargest)
        throw Mistake{"'" + std::string(text) + "' is no index or size"};
    return int(count);
}

Variable ParseVariable(Tokens tokens) {
    Variable variable;
    size_t i = 0;
    while (At(tokens, i) == "constant" || At(tokens, i) == "const" || At(tokens, i) == "thread") ++i;
    variable.type = At(tokens, i++);
    if (At(tokens, i) == "<") i += 3; // the type of a texture's channels
    if (At(tokens, i) == "&") ++i;
    variable.name = At(tokens, i++);
    if (variable.name.empty() || !IsWordCharacter(variable.name[0]))
        throw Mistake{"a variable of type '" + std::string(variable.type) + "' has no name"};
    // One "[" begins an array size, two begin an attribute. In "float4 a[2] [[attribute(3)]]" the
    // size is 2, and i then moves on by 3 to the attribute's first bracket, from where the name is
    // 2 tokens away and the index 4.
    if (At(tokens, i) == "[" && At(tokens, i + 1) != "[") {
        variable.arraySize = ParseCount(At(tokens, i + 1));
        i += 3;
    }
    if (At(tokens, i) == "[") {
        variable.attribute = At(tokens, i + 2);
        if (At(tokens, i + 3) == "(") variable.index = ParseCount(At(tokens, i + 4));
    }
    return variable;
}
} // namespace Mtl::Syntax
