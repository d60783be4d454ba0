#pragma once
#include <string_view>

/// Of a language tag such as "pt-BR", as scripts number languages (SystemLanguage); kUnknownLanguage for most.
constexpr int kUnknownLanguage = 40;
int LanguageFromCode(std::string_view tag);

int GetSystemLanguage(); // what the user prefers
