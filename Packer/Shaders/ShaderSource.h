#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

/// The text of a file that a program includes, or nothing when there is no such file.
using ShaderIncludeReader = std::function<std::optional<std::string>(const std::string& name)>;

/// A program's GLSL as lines, without its comments.
struct ShaderSource {
    std::string name;
    int firstLine;
    std::vector<std::string> lines;

    ShaderSource(std::string fileName, std::string_view text, int lineOfText = 1);
};

/// Thrown where a shader's source is malformed.
struct ShaderSourceError {
    std::string message; // begins with the file and the line
};

constexpr bool IsIdentifierCharacter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}
std::string_view TrimBlanks(std::string_view text);
/// Removes the next word or single character from the text, and the blanks before it. Empty at the end.
std::string_view TakeGlslToken(std::string_view& text);
