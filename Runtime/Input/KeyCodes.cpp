#include "Runtime/Input/KeyCodes.h"
#include <algorithm>
#include <array>

namespace {
struct KeyName {
    char text[24] = {};
    unsigned char length = 0;

    constexpr std::string_view View() const { return {text, length}; }
    constexpr void Add(std::string_view more) {
        for (char c : more) text[length++] = c;
    }
    constexpr void Add(int number) {
        if (number >= 10) Add(number / 10);
        text[length++] = char('0' + number % 10);
    }
};

struct KeyNameTables {
    std::array<KeyName, kKeyCodeCount> names;     // by code
    std::array<short, kKeyCodeCount> codesByName; // sorted; those without a name come first
};

constexpr struct {
    int code;
    std::string_view name;
} kSingleNames[] = {
    {8, "backspace"},      {9, "tab"},           {12, "clear"},        {13, "return"},      {19, "pause"},
    {27, "escape"},        {32, "space"},        {127, "delete"},      {266, "[.]"},        {267, "[/]"},
    {268, "[*]"},          {269, "[-]"},         {270, "[+]"},         {271, "enter"},      {272, "equals"},
    {273, "up"},           {274, "down"},        {275, "right"},       {276, "left"},       {277, "insert"},
    {278, "home"},         {279, "end"},         {280, "page up"},     {281, "page down"},  {300, "numlock"},
    {301, "caps lock"},    {302, "scroll lock"}, {303, "right shift"}, {304, "left shift"}, {305, "right ctrl"},
    {306, "left ctrl"},    {307, "right alt"},   {308, "left alt"},    {309, "right cmd"},  {310, "left cmd"},
    {311, "left super"},   {312, "right super"}, {313, "alt gr"},      {314, "compose"},    {315, "help"},
    {316, "print screen"}, {317, "sys req"},     {318, "break"},       {319, "menu"},       {320, "power"},
    {321, "euro"},         {322, "undo"}};

constexpr KeyNameTables BuildKeyNameTables() {
    KeyNameTables tables;
    auto& names = tables.names;
    constexpr int kFirstWorldKey = 160, kFirstKeypadDigit = 256, kFirstFunctionKey = 282;
    auto addNumbered = [&](int code, std::string_view name, int number) {
        names[code].Add(name);
        names[code].Add(number);
    };
    for (char c = '!'; c <= 'z'; ++c) // there is one key for both cases
        if (c != '%' && !(c >= 'A' && c <= 'Z')) names[c].Add(std::string_view(&c, 1));
    for (int i = 0; i < 96; ++i) addNumbered(kFirstWorldKey + i, "world ", i);
    for (int i = 0; i < 10; ++i) {
        addNumbered(kFirstKeypadDigit + i, "[", i);
        names[kFirstKeypadDigit + i].Add("]");
    }
    for (int i = 0; i < 15; ++i) addNumbered(kFirstFunctionKey + i, "f", i + 1);
    for (auto [code, name] : kSingleNames) names[code].Add(name);
    for (int i = 0; i < kMouseButtonCount; ++i) addNumbered(kFirstMouseButton + i, "mouse ", i);
    for (int joystick = 0; joystick < kJoystickCount; ++joystick)
        for (int button = 0; button < kJoystickButtonCount; ++button) {
            const int code = kFirstJoystickButton + joystick * kJoystickButtonCount + button;
            names[code].Add("joystick ");
            if (joystick) {
                names[code].Add(joystick);
                names[code].Add(" ");
            }
            addNumbered(code, "button ", button);
        }

    for (int code = 0; code < kKeyCodeCount; ++code) tables.codesByName[code] = short(code);
    std::sort(tables.codesByName.begin(), tables.codesByName.end(),
              [&](short a, short b) { return names[a].View() < names[b].View(); });
    return tables;
}
constexpr KeyNameTables kTables = BuildKeyNameTables();
} // namespace

std::string_view NameForKeyCode(int keyCode) {
    return keyCode >= 0 && keyCode < kKeyCodeCount ? kTables.names[keyCode].View() : "";
}

int KeyCodeForName(std::string_view name) {
    auto code = std::lower_bound(kTables.codesByName.begin(), kTables.codesByName.end(), name,
                                 [](short code, std::string_view name) { return NameForKeyCode(code) < name; });
    return !name.empty() && code != kTables.codesByName.end() && NameForKeyCode(*code) == name ? *code : 0;
}
