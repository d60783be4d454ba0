/*
 * Numbers the languages from 0 in alphabetical order, with Unknown after them, and declares the
 * function that describes the enum to the script system.
 */
#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Some names are misspelt, because games use them like that.
enum class SystemLanguage {
    // The values are implicit, so a name inserted in between would shift all that follow it.
    Afrikaans,
    Arabic,
    Basque,
    Belarusian,
    Bulgarian,
    Catalan,
    Chinese,
    Czech,
    Danish,
    Dutch,
    English,
    Estonian,
    Faroese,
    Finnish,
    French,
    German,
    Greek,
    Hebrew,
    Hugarian,
    Icelandic,
    Indonesian,
    Italian,
    Japanese,
    Korean,
    Latvian,
    Lithuanian,
    Norwegian,
    Polish,
    Portuguese,
    Romanian,
    Russian,
    SerboCroatian,
    Slovak,
    Slovenian,
    Spanish,
    Swedish,
    Thai,
    Turkish,
    Ukrainian,
    Vietnamese,
    // Has the value 40, not 0, so a zeroed variable means Afrikaans.
    Unknown
};
void Describe(EnumDescription<SystemLanguage>& type);

} // namespace UlmarEngine
