#include "ScriptCore/Number.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <cstring>

#include "ScriptCore/Exception.h"

namespace Script {

namespace {
/// Stands for 0.DIGITS times ten to the power of point.
struct Decimal {
    std::string digits; // without zeros at either end; empty means 0
    int point = 0;
    bool isNegative = false;

    char At(int place) const { return place >= 0 && place < int(digits.size()) ? digits[size_t(place)] : '0'; }
    void Trim() {
        digits.erase(digits.find_last_not_of('0') + 1);
        if (!digits.empty()) return;
        point = 0;
        isNegative = false;
    }
    void Round(int count) { ///< a half goes away from zero
        if (count >= int(digits.size())) return;
        bool isUp = At(count) >= '5' && count >= 0;
        digits.resize(size_t(std::max(count, 0)));
        while (isUp && !digits.empty() && digits.back() == '9') digits.pop_back();
        if (isUp && digits.empty()) {
            digits = "1";
            ++point;
        } else if (isUp)
            ++digits.back();
        Trim();
    }
};

Decimal DecimalOf(uint64_t magnitude, bool isNegative) {
    Decimal number{std::to_string(magnitude), 0, isNegative};
    number.point = int(number.digits.size());
    number.Trim();
    return number;
}
/// The fewest digits that read back as this number.
template <class T> Decimal DecimalOf(T real) {
    char text[40]; // "d.ddde-dd"
    char* end = std::to_chars(text, std::end(text), std::abs(real), std::chars_format::scientific).ptr;
    char* exponent = std::find(text, end, 'e');
    Decimal number{{text, exponent}, std::atoi(std::string(exponent + 1, end).c_str()) + 1, std::signbit(real)};
    std::erase(number.digits, '.');
    if (number.digits[0] == '0') number.digits.clear();
    number.Trim();
    return number;
}

std::string Whole(const Decimal& number, int least, bool isGrouped) {
    std::string text;
    int count = std::max(number.point, least);
    for (int left = count; left > 0; --left) {
        text += number.At(number.point - left);
        if (isGrouped && left % 3 == 1 && left > 1) text += ',';
    }
    return text;
}
std::string Fixed(Decimal number, int decimals, bool isGrouped) {
    number.Round(number.point + decimals);
    std::string text = (number.isNegative ? "-" : "") + Whole(number, 1, isGrouped);
    if (decimals > 0) text += '.';
    for (int i = 0; i < decimals; ++i) text += number.At(number.point + i);
    return text;
}
std::string Exponent(int value, int leastDigits) {
    std::string digits = std::to_string(std::abs(value));
    return (value < 0 ? "-" : "+") + std::string(size_t(std::max(0, leastDigits - int(digits.size()))), '0') + digits;
}
std::string Scientific(Decimal number, int decimals, char letter) {
    number.Round(decimals + 1);
    std::string text = std::string(number.isNegative ? "-" : "") + number.At(0) + (decimals ? "." : "");
    for (int i = 1; i <= decimals; ++i) text += number.At(i);
    return text + letter + Exponent(number.digits.empty() ? 0 : number.point - 1, 3);
}
/// Plain notation, or scientific where that would need more than `places` digits or many leading zeros.
std::string General(const Decimal& number, int places, char letter) {
    constexpr int kMostLeadingZeros = 3; // behind the decimal point
    std::string text = number.isNegative ? "-" : "";
    bool isScientific = number.point > places || number.point < -kMostLeadingZeros;
    int point = isScientific ? 1 : number.point;
    for (int i = std::min(point, 1) - 1; i < std::max(point, int(number.digits.size())); ++i) {
        if (i == point) text += '.';
        text += number.At(i);
    }
    return isScientific ? text + letter + Exponent(number.point - 1, 2) : text;
}
} // namespace

/// In a picture, 0 is a digit, # is a digit unless it is a leading or trailing zero, and a comma groups thousands;
/// other characters are copied.
static std::string Pictured(Decimal number, std::string_view picture) {
    size_t point = std::min(picture.find('.'), picture.size());
    std::string_view before = picture.substr(0, point), after = picture.substr(point);
    auto count = [](std::string_view part, std::string_view of) {
        return int(std::count_if(part.begin(), part.end(), [&](char c) { return of.find(c) != of.npos; }));
    };
    size_t firstZero = before.find('0'), lastZero = after.rfind('0');
    int wholes = firstZero == before.npos ? 0 : count(before.substr(firstZero), "0#");
    int fewest = lastZero == after.npos ? 0 : count(after.substr(0, lastZero + 1), "0#");
    if (!number.digits.empty()) number.point += 2 * count(picture, "%");
    number.Round(number.point + count(after, "0#"));

    std::string text = number.isNegative ? "-" : "";
    int decimals = std::max(fewest, int(number.digits.size()) - number.point), written = 0;
    bool isWholeWritten = false;
    for (size_t i = 0; i < picture.size(); ++i) {
        char c = picture[i];
        if (c != '0' && c != '#' && c != ',' && c != '.')
            text += c;
        else if (i < point && !isWholeWritten) {
            text += Whole(number, wholes, before.find(',') != before.npos);
            isWholeWritten = true;
        } else if (i == point && decimals > 0)
            text += '.';
        else if (i > point && c != ',' && written < decimals)
            text += number.At(number.point + written++);
    }
    return text;
}

static std::string Formatted(Decimal number, int places, std::string_view format) {
    char letter = format.empty() ? 'G' : format[0];
    int count = -1;
    bool isStandard = std::isalpha(static_cast<unsigned char>(letter)) && format.size() <= 3;
    for (size_t i = 1; i < format.size() && isStandard; ++i) {
        isStandard = std::isdigit(static_cast<unsigned char>(format[i]));
        count = std::max(count, 0) * 10 + format[i] - '0';
    }
    if (!isStandard) return Pictured(std::move(number), format);
    switch (letter & ~0x20) {
    case 'G':
        if (count > 0) number.Round(places = count);
        return General(number, places, char('E' | (letter & 0x20)));
    case 'R': return General(number, places, 'E');
    case 'F': return Fixed(std::move(number), count < 0 ? 2 : count, false);
    case 'N': return Fixed(std::move(number), count < 0 ? 2 : count, true);
    case 'E': return Scientific(std::move(number), count < 0 ? 6 : count, letter);
    case 'P':
        if (!number.digits.empty()) number.point += 2;
        return Fixed(std::move(number), count < 0 ? 2 : count, false) + " %";
    }
    throw FormatException("'" + std::string(format) + "' is no format for this number.");
}

String IntegerToString(uint64_t bits, bool isNegative, int byteCount, std::string_view format) {
    constexpr size_t kMostDigits = 99; // that a format can ask for
    constexpr int kDigitsOfUInt64 = 20;
    char letter = format.empty() ? 'D' : char(format[0] & ~0x20);
    uint64_t magnitude = isNegative ? 0 - bits : bits;
    bool isHex = letter == 'X';
    size_t least = 0;
    if ((isHex || letter == 'D') &&
        (format.size() < 2 || std::from_chars(format.data() + 1, format.end(), least).ptr == format.end())) {
        char text[20];
        if (isHex && byteCount < 8) bits &= (uint64_t(1) << 8 * byteCount) - 1;
        std::string digits(text, std::to_chars(text, std::end(text), isHex ? bits : magnitude, isHex ? 16 : 10).ptr);
        if (isHex && format[0] == 'X')
            for (char& c : digits) c = char(std::toupper(c));
        least = std::min(least, kMostDigits);
        if (digits.size() < least) digits.insert(0, least - digits.size(), '0');
        return (isNegative && !isHex ? "-" : "") + digits;
    }
    return Formatted(DecimalOf(magnitude, isNegative), kDigitsOfUInt64, format);
}
String RealToString(double number, bool isSingle, std::string_view format) {
    if (std::isnan(number)) return "NaN";
    if (std::isinf(number)) return number < 0 ? "-Infinity" : "Infinity";
    Decimal decimal = isSingle ? DecimalOf(float(number)) : DecimalOf(number);
    int places = std::max(isSingle ? 7 : 15, int(decimal.digits.size()));
    return Formatted(std::move(decimal), places, format);
}

// --- reading
template <class T> static std::errc Read(const String& text, T& number) {
    std::string plain = text.Trim().Utf8();
    if constexpr (std::is_floating_point_v<T>) {
        auto point = std::find(plain.begin(), plain.end(), '.');
        plain.erase(std::remove(plain.begin(), point, ','), point);
    }
    const char *start = plain.data(), *end = start + plain.size();
    if (*start == '+' && start[1] != '-') ++start;
    T read = 0;
    auto [stop, error] = std::from_chars(start, end, read);
    if (error == std::errc::invalid_argument || stop != end) return std::errc::invalid_argument;
    if constexpr (std::is_floating_point_v<T>)
        if (error == std::errc::result_out_of_range) { // strtod turns underflow into 0 and overflow into infinity
            read = T(std::strtod(start, nullptr));
            error = {};
        }
    if (error == std::errc()) number = read;
    return error;
}
bool TryParse(const String& text, int32_t& number) { return text != nullptr && Read(text, number) == std::errc(); }
bool TryParse(const String& text, int64_t& number) { return text != nullptr && Read(text, number) == std::errc(); }
bool TryParse(const String& text, float& number) { return text != nullptr && Read(text, number) == std::errc(); }
bool TryParse(const String& text, double& number) { return text != nullptr && Read(text, number) == std::errc(); }

template <class T> T Parse(const String& text) {
    T number = 0;
    std::errc error = Read(text, number);
    if (error == std::errc::result_out_of_range) throw OverflowException("'" + text + "' is too large a number.");
    if (error != std::errc()) throw FormatException("'" + text + "' is no number.");
    return number;
}
template int32_t Parse(const String& text);
template int64_t Parse(const String& text);
template float Parse(const String& text);
template double Parse(const String& text);

} // namespace Script
