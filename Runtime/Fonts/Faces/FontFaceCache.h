#pragma once
#include "Runtime/Fonts/Faces/FontFace.h"
#include <map>

/// A font family in one style.
struct FontRef {
    std::string name;
    int style = 0; // kFontStyleBold, kFontStyleItalic
    auto operator<=>(const FontRef&) const = default;
};

/// The faces that a font has opened. One that failed to open is kept as an empty one, so that it isn't tried again.
struct FontFaceCache {
    std::map<FontRef, FontFace> faces;

    FontFace* Find(const FontRef& key) {
        const auto found = faces.find(key);
        return found == faces.end() ? nullptr : &found->second;
    }
    void CloseAll() { faces.clear(); }
};
