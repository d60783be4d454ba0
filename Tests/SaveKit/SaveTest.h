#pragma once
#include "Tests/Support/Reports.h"
#include "Tests/Support/SaveWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using namespace UlmarEngine::SaveKit;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Saves : testing::Test, SaveWorld {};

inline std::string ToHex(std::span<const uint8_t> bytes) {
    std::string text;
    for (uint8_t byte : bytes) text += {"0123456789abcdef"[byte / 16], "0123456789abcdef"[byte % 16]};
    return text;
}

inline Bytes FromHex(std::string text) {
    std::erase(text, ' ');
    Bytes bytes;
    for (size_t i = 0; i < text.size(); i += 2) bytes.Add(uint8_t(std::stoi(text.substr(i, 2), nullptr, 16)));
    return bytes;
}

inline std::vector<std::string> ToTexts(const Array<String>& strings) {
    std::vector<std::string> texts;
    for (const String& each : strings) texts.push_back(each.Utf8());
    return texts;
}
