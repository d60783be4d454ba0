#pragma once
#include <optional>
#include <set>
#include <string>

using DefinedNames = std::set<std::string, std::less<>>;

/// What follows an #if: names, which are true when they are defined, with !, &&, || and parentheses. Nothing when the
/// text is no such expression.
std::optional<bool> EvaluateCondition(std::string_view text, const DefinedNames& defined);
