#pragma once
#include "Runtime/Fonts/Faces/FontFaceCache.h"
#include <vector>

// The fonts that are installed on the machine. They are listed once, when a font first asks for a face that it doesn't
// carry itself; later changes are not seen. Main thread only.

void InitSystemFonts();
void CleanupSystemFonts();

/// Replaces the machine's font folders until the engine ends. Call it before the first lookup.
void SetSystemFontSource(std::vector<std::string> folders, std::string systemVersion);

struct SystemFontLocation {
    std::string path;
    int faceIndex = 0;
};
const SystemFontLocation* FindSystemFontFace(const FontRef& key); // returns null if no such face is installed

/// The families to try when none of a font's own has a character.
std::span<const std::string> GetFallbackFontNames();

/// Lists the font files folder by folder, sorted by path within each. Sub-folders are not searched.
std::vector<std::string> CollectSystemFontFiles();

/// Gets a face's names and flags from the table of known files or, if it lacks the face, by opening the file. Also sets
/// faceCount if the file turns out to have more faces. Returns false if the face can't be opened or has no family name.
bool GetFontFileFaceInfo(const std::string& path, int faceIndex, FontFaceInfo& info, int& faceCount);
