#pragma once
#include "Runtime/Fonts/Faces/FontFaceCache.h"
#include <vector>

// The fonts that are installed on the machine. They are listed once, when a font first asks for a face that it doesn't
// carry itself; later changes are not seen. Main thread only.

void InitSystemFonts();
void CleanupSystemFonts();

/// In place of the machine's, until the engine ends. Before the first lookup.
void SetSystemFontSource(std::vector<std::string> folders, std::string systemVersion);

struct SystemFontLocation {
    std::string path;
    int faceIndex = 0;
};
const SystemFontLocation* FindSystemFontFace(const FontRef& key); // null when there is none

/// The families to try when none of a font's own has a character.
std::span<const std::string> GetFallbackFontNames();

/// Folder by folder, each sorted by path; sub-folders are not entered.
std::vector<std::string> CollectSystemFontFiles();

/// From the table of known files where it has the face; otherwise the file is opened. Raises faceCount to what is
/// learnt of the file. False for a face that can't be opened or has no family name.
bool GetFontFileFaceInfo(const std::string& path, int faceIndex, FontFaceInfo& info, int& faceCount);
