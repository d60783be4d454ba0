/*
 * Turns shader text into comment-free lines that keep their numbers, and cuts GLSL into words and
 * single characters whose views point into the caller's text.
 */
#include "Packer/Shaders/ShaderSource.h"
#include <algorithm>

static constexpr std::string_view kBlanks = " \t\r\n";

ShaderSource::ShaderSource(std::string fileName, std::string_view text, int lineOfText)
    : name(std::move(fileName)),
      firstLine(lineOfText),
      lines(1) {
    while (!text.empty()) {
        size_t length = 1;
        if (text.starts_with("//")) {
            length = text.find('\n');
        } else if (text.starts_with("/*")) {
            // An unclosed comment runs to the end: npos is capped at the size, and the surplus
            // length is capped again below.
            length = std::min(text.find("*/", 2), text.size()) + 2;
            lines.back() += ' ';
            // Newlines inside the comment still add lines, so that errors further down name the
            // right line.
            lines.resize(lines.size() + size_t(std::ranges::count(text.substr(0, length), '\n')));
        } else if (text[0] == '\n') {
            lines.emplace_back();
        } else {
            lines.back() += text[0];
        }
        text.remove_prefix(std::min(length, text.size()));
    }
}

std::string_view TrimBlanks(std::string_view text) {
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    // In a text of blanks alone npos + 1 is 0, which gives an empty result.
    return text.substr(0, text.find_last_not_of(kBlanks) + 1);
}

std::string_view TakeGlslToken(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(kBlanks), text.size()));
    size_t wordLength = size_t(std::ranges::find_if_not(text, IsIdentifierCharacter) - text.begin());
    std::string_view token = text.substr(0, std::max<size_t>(wordLength, 1));
    text.remove_prefix(token.size());
    return token;
}
