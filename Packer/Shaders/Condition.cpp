/*
 * Evaluates the expression by recursive descent, working out its value while it reads. ParseOr
 * calls ParseAnd, which calls ParseOperand, so ! binds tightest and || loosest. They share the
 * unread text, consumed from the front, and isValid, which once false stays false.
 */
#include "Packer/Shaders/Condition.h"
#include "Packer/Shaders/ShaderSource.h"

namespace {
struct ConditionParser {
    std::string_view text;
    const DefinedNames& defined;
    bool isValid = true;

    bool Accept(std::string_view symbol) {
        text = TrimBlanks(text);
        if (!text.starts_with(symbol)) return false;
        text.remove_prefix(symbol.size());
        return true;
    }

    bool ParseOr() {
        // |= and &= evaluate both sides, so the right operand is consumed even when the value is
        // already settled.
        bool value = ParseAnd();
        while (Accept("||")) value |= ParseAnd();
        return value;
    }

    bool ParseAnd() {
        bool value = ParseOperand();
        while (Accept("&&")) value &= ParseOperand();
        return value;
    }

    bool ParseOperand() {
        if (Accept("!")) return !ParseOperand();
        if (Accept("(")) {
            bool value = ParseOr();
            isValid &= Accept(")");
            return value;
        }
        std::string_view name = TakeGlslToken(text);
        if (name == "defined") return ParseOperand();
        isValid &= !name.empty() && IsIdentifierCharacter(name[0]);
        return name == "1" || defined.contains(name);
    }
};
} // namespace

std::optional<bool> EvaluateCondition(std::string_view text, const DefinedNames& defined) {
    ConditionParser parser{text, defined};
    bool value = parser.ParseOr();
    // Text left over is an error too: for "A B" the parse stops after A.
    if (!parser.isValid || !TrimBlanks(parser.text).empty()) return std::nullopt;
    return value;
}
