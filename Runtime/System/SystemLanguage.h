#pragma once
#include <string_view>

/// Finds a language by a tag such as "pt-BR". The result is a value of the scripts' enumeration SystemLanguage.
constexpr int kUnknownLanguage = 40;
int LanguageFromCode(std::string_view tag);

int GetSystemLanguage(); // the user's first choice
