#include "Runtime/TextLayout/RichText.h"
#include <algorithm>
#include <charconv>
#include <optional>

namespace {
using Change = TextFormatChange;
using Text = std::u16string_view;

constexpr ColorRGBA32 kWhite = {255, 255, 255, 255};

struct Name {
    std::string_view text;
    uint16_t flag;
    float Change::*quadField = nullptr;
};
constexpr Name kNames[] = {{"b", Change::kBold},
                           {"i", Change::kItalic},
                           {"color", Change::kHasColor},
                           {"size", Change::kHasSize},
                           {"material", Change::kHasMaterial},
                           {"quad", Change::kQuad},
                           {"x", 0, &Change::x},
                           {"y", 0, &Change::y},
                           {"width", 0, &Change::width},
                           {"height", 0, &Change::height}};
constexpr uint16_t kFlagsWithValue = Change::kHasColor | Change::kHasSize | Change::kHasMaterial;

constexpr struct {
    std::string_view name;
    uint32_t rgb;
} kColors[] = {{"red", 0xff0000},       {"cyan", 0x00ffff},   {"blue", 0x0000ff},   {"darkblue", 0x0000a0},
               {"lightblue", 0xadd8e6}, {"purple", 0x800080}, {"yellow", 0xffff00}, {"lime", 0x00ff00},
               {"fuchsia", 0xff00ff},   {"white", 0xffffff},  {"silver", 0xc0c0c0}, {"grey", 0x808080},
               {"black", 0x000000},     {"orange", 0xffa500}, {"brown", 0xa52a2a},  {"maroon", 0x800000},
               {"green", 0x008000},     {"olive", 0x808000},  {"navy", 0x000080},   {"teal", 0x008080},
               {"aqua", 0x00ffff},      {"magenta", 0xff00ff}};

char16_t LowerAscii(char16_t c) { return c >= 'A' && c <= 'Z' ? char16_t(c - 'A' + 'a') : c; }

bool BeginsWith(Text text, std::string_view lowerCase) {
    return std::ranges::equal(text.substr(0, lowerCase.size()), lowerCase,
                              [](char16_t a, char b) { return LowerAscii(a) == char16_t(b); });
}

/// Returns 0 for a character that is no hexadecimal digit.
int HexDigit(char16_t c) {
    c = LowerAscii(c);
    return c >= '0' && c <= '9' ? c - '0' : c >= 'a' && c <= 'f' ? c - 'a' + 10 : 0;
}

ColorRGBA32 ParseColor(Text value) {
    if (!value.starts_with('#')) {
        for (const auto& [name, rgb] : kColors)
            if (value.size() == name.size() && BeginsWith(value, name))
                return {uint8_t(rgb >> 16), uint8_t(rgb >> 8), uint8_t(rgb), 255};
        return kWhite;
    }
    const Text digits = value.substr(1);
    const size_t perChannel = digits.size() <= 4 ? 1 : 2, channels = digits.size() / perChannel;
    if (digits.size() % perChannel != 0 || channels < 3 || channels > 4) return kWhite;
    auto channel = [&](size_t index) {
        return uint8_t(HexDigit(digits[index * perChannel]) * 16 + HexDigit(digits[(index + 1) * perChannel - 1]));
    };
    return {channel(0), channel(1), channel(2), channels == 4 ? channel(3) : uint8_t(255)};
}

/// Reads the number at the beginning of the value; 0 if there is none.
template <class Number> Number ParseNumber(Text value) {
    while (value.starts_with(' ')) value.remove_prefix(1);
    if (value.starts_with('+')) value.remove_prefix(1);
    char digits[32];
    const size_t length = std::min(value.size(), std::size(digits));
    std::ranges::transform(value.substr(0, length), digits, [](char16_t c) { return c < 128 ? char(c) : '?'; });
    Number number = 0;
    std::from_chars(digits, digits + length, number);
    return number;
}

/// Takes the value off the front of the text, and leaves the character that ends it.
Text TakeValue(Text& rest, Text endings) {
    Text value = rest.substr(0, rest.find_first_of(endings));
    rest.remove_prefix(value.size());
    const bool isQuoted = value.size() > 2 && value.front() == value.back() && (value[0] == '\'' || value[0] == '"');
    return isQuoted ? value.substr(1, value.size() - 2) : value;
}

void StoreValue(Change& change, const Name& name, Text value) {
    if (name.flag == Change::kHasColor) change.color = ParseColor(value);
    if (name.flag == Change::kHasSize) change.size = ParseNumber<int>(value);
    if (name.flag == Change::kHasMaterial) change.material = ParseNumber<int>(value);
    if (name.quadField) {
        const float number = ParseNumber<float>(value);
        change.*name.quadField = std::isfinite(number) ? number : 0;
    }
}

void TakeQuadAttributes(Text& rest, Change& change) {
    while (!rest.empty() && rest[0] != '>') {
        const Name* name = std::ranges::find_if(kNames, [&](const Name& each) {
            return (each.quadField || each.flag & kFlagsWithValue) && BeginsWith(rest, each.text) &&
                   rest.substr(each.text.size()).starts_with('=');
        });
        if (name == std::end(kNames)) {
            rest.remove_prefix(1);
            continue;
        }
        rest.remove_prefix(name->text.size() + 1);
        change.flags |= name->flag;
        StoreValue(change, *name, TakeValue(rest, u"> "));
    }
}

/// Parses the tag whose "<" is at the position, if that begins a tag.
std::optional<Change> ParseTag(Text text, size_t position) {
    Text rest = text.substr(position + 1);
    const bool isClosing = rest.starts_with('/');
    if (isClosing) rest.remove_prefix(1);

    const Name* name = std::ranges::find_if(kNames, [&](const Name& each) {
        if (rest.size() <= each.text.size() || !BeginsWith(rest, each.text)) return false;
        const char16_t next = rest[each.text.size()];
        return next == '>' || (!isClosing && (next == '=' || (next == ' ' && each.flag == Change::kQuad)));
    });
    if (name == std::end(kNames)) return {};
    rest.remove_prefix(name->text.size());

    Change change = {.position = int(position), .color = kWhite, .flags = name->flag};
    // A lone attribute name counts as an unmatched closing tag.
    if (isClosing || name->quadField) change.flags |= Change::kClosingTag;
    if (name->flag == Change::kQuad) {
        TakeQuadAttributes(rest, change);
    } else if (rest.starts_with('=')) {
        rest.remove_prefix(1);
        StoreValue(change, *name, TakeValue(rest, u">"));
    } else if (!isClosing && change.flags & kFlagsWithValue) {
        change.flags = 0; // without its value, a tag matches no closing tag
    }
    if (rest.starts_with('>')) rest.remove_prefix(1);
    change.tagLength = int(text.size() - rest.size() - position);
    return change;
}

bool IsProperlyNested(std::span<const Change> changes) {
    TempVector<uint16_t> open;
    for (const Change& change : changes) {
        if (!(change.flags & Change::kClosingTag)) {
            open.push_back(change.flags);
            continue;
        }
        if (open.empty() || (open.back() | Change::kClosingTag) != change.flags) return false;
        open.pop_back();
    }
    return open.empty();
}
} // namespace

bool ParseTextFormat(std::u16string_view text, TempVector<TextFormatChange>& changes) {
    changes.clear();
    for (size_t position = text.find('<'); position != Text::npos; position = text.find('<', position + 1)) {
        std::optional<Change> change = ParseTag(text, position);
        if (!change) continue;
        position += size_t(change->tagLength) - 1;
        changes.push_back(*change);
        if ((change->flags & (Change::kQuad | Change::kClosingTag)) != Change::kQuad) continue;
        change->flags |= Change::kClosingTag;
        change->tagLength = 0;
        changes.push_back(*change);
    }
    if (IsProperlyNested(changes)) return true;
    changes.clear();
    return false;
}
