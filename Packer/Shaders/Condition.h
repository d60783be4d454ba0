#pragma once
#include <optional>
#include <set>
#include <string>

using DefinedNames = std::set<std::string, std::less<>>;

/// Evaluates what follows an #if: names, which are true when they are defined, with !, &&, || and parentheses. Returns
/// nothing for a malformed expression.
std::optional<bool> EvaluateCondition(std::string_view text, const DefinedNames& defined);
