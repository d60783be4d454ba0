#include "Runtime/System/SystemLanguage.h"
#include "Platform/App/Device.h"

int LanguageFromCode(std::string_view tag) {
    static constexpr struct {
        std::string_view code;
        int language;
    } kLanguages[] = {
        {"af", 0},  {"ar", 1},  {"eu", 2},  {"be", 3},  {"bg", 4},  {"ca", 5},  {"zh", 6},  {"hr", 31}, {"cs", 7},
        {"da", 8},  {"nl", 9},  {"en", 10}, {"et", 11}, {"fo", 12}, {"fi", 13}, {"fr", 14}, {"de", 15}, {"el", 16},
        {"he", 17}, {"iw", 17}, {"hu", 18}, {"is", 19}, {"id", 20}, {"in", 20}, {"it", 21}, {"ja", 22}, {"ko", 23},
        {"lv", 24}, {"lt", 25}, {"no", 26}, {"nb", 26}, {"pl", 27}, {"pt", 28}, {"ro", 29}, {"ru", 30}, {"sr", 31},
        {"sk", 32}, {"sl", 33}, {"es", 34}, {"sv", 35}, {"th", 36}, {"tr", 37}, {"uk", 38}, {"vi", 39},
    };
    for (auto [code, language] : kLanguages)
        if (tag.substr(0, 2) == code) return language;
    return kUnknownLanguage;
}

int GetSystemLanguage() {
    const auto& languages = App::GetDevice().languages;
    return languages.empty() ? kUnknownLanguage : LanguageFromCode(languages.front());
}
