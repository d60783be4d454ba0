/*
 * Cuts preprocessed GLSL into top-level declarations and keeps those that one function reaches
 * through the names it mentions. SplitDeclarations notes for each piece which names it introduces
 * and which words it uses, and ExtractStageText grows a set of needed names from that. The pieces
 * are views into the caller's text, which must outlive them.
 */
#include "Packer/Shaders/StageText.h"
#include "Packer/Shaders/ShaderSource.h"
#include <algorithm>
#include <set>

namespace {
/// A variable list, function, structure or directive.
struct Declaration {
    std::string_view text;
    std::vector<std::string_view> declared = {}; // without any, such as a precision statement, it is always needed
    std::vector<std::string_view> mentioned = {};
};
} // namespace

static bool IsWord(std::string_view token) { return !token.empty() && IsIdentifierCharacter(token[0]); }

static std::vector<std::string_view> FindMentions(std::string_view text) {
    std::vector<std::string_view> words;
    std::string_view previous;
    // A word after a dot is a member or swizzle: "a.color" mentions a, but no global named color.
    for (std::string_view token = TakeGlslToken(text); !token.empty(); previous = token, token = TakeGlslToken(text))
        if (IsWord(token) && previous != ".") words.push_back(token);
    return words;
}

static Declaration TakeDirective(std::string_view& glsl) {
    Declaration directive{glsl.substr(0, glsl.find('\n'))};
    glsl.remove_prefix(directive.text.size());
    std::string_view rest = directive.text.substr(1);
    // A macro can be dropped when nobody mentions it. Other directives declare nothing and so stay
    // in every stage.
    if (TakeGlslToken(rest) == "define") directive.declared = {TakeGlslToken(rest)};
    return directive;
}

// Outside brackets and initializers, a word that is followed by punctuation is a name that is being declared.
static Declaration TakeDeclaration(std::string_view& glsl) {
    const std::string_view start = glsl;
    std::vector<std::string_view> declared;
    int depth = 0;
    bool isInitializer = false, isFunction = false;
    std::string_view previous;
    for (std::string_view token = TakeGlslToken(glsl); !token.empty(); previous = token, token = TakeGlslToken(glsl)) {
        if (IsWord(token)) continue;
        if (depth == 0) {
            // In "uniform vec4 a, b = c;" the comma yields a and the equals sign yields b, while c
            // is passed over as part of an initializer.
            if (IsWord(previous) && !isInitializer) declared.push_back(previous);
            if (token == "=" || token == ",") isInitializer = token == "=";
            // A function ends at its closing brace. A structure goes on to the semicolon, so that
            // variables listed behind its brace belong to it.
            if (token == "{") isFunction = previous == ")";
        }
        if (token == "(" || token == "[" || token == "{") ++depth;
        if (token == ")" || token == "]" || token == "}") --depth;
        if (depth == 0 && (token == ";" || (token == "}" && isFunction))) break;
    }
    // Otherwise "precision mediump float;" would count as a declaration of float, and be dropped
    // where nothing mentions that word.
    if (start.starts_with("precision ")) declared.clear();
    return {start.substr(0, start.size() - glsl.size()), declared};
}

static std::vector<Declaration> SplitDeclarations(std::string_view glsl) {
    std::vector<Declaration> declarations;
    while (!(glsl = TrimBlanks(glsl)).empty()) {
        declarations.push_back(glsl[0] == '#' ? TakeDirective(glsl) : TakeDeclaration(glsl));
        declarations.back().mentioned = FindMentions(declarations.back().text);
    }
    return declarations;
}

std::optional<std::string> ExtractStageText(std::string_view glsl, std::string_view function) {
    const std::vector<Declaration> declarations = SplitDeclarations(glsl);
    std::set<std::string_view> names = {function};
    auto isNeeded = [&](const Declaration& declaration) {
        return std::ranges::any_of(declaration.declared, [&](std::string_view name) { return names.contains(name); });
    };
    if (std::ranges::none_of(declarations, isNeeded)) return std::nullopt;

    // Repeats until a pass adds no name. Walking backwards suits GLSL, which declares before use:
    // a chain from main over a helper to a uniform is found in one pass, and the next one confirms
    // it.
    for (size_t known = 0; known != names.size();) {
        known = names.size();
        for (auto declaration = declarations.rbegin(); declaration != declarations.rend(); ++declaration)
            if (isNeeded(*declaration)) names.insert(declaration->mentioned.begin(), declaration->mentioned.end());
    }

    std::string text;
    for (const Declaration& declaration : declarations)
        if (declaration.declared.empty() || isNeeded(declaration)) (text += declaration.text) += '\n';
    return text;
}

std::vector<std::string_view> SplitGlslDeclarations(std::string_view glsl) {
    std::vector<std::string_view> texts;
    while (!(glsl = TrimBlanks(glsl)).empty())
        texts.push_back((glsl[0] == '#' ? TakeDirective(glsl) : TakeDeclaration(glsl)).text);
    return texts;
}
