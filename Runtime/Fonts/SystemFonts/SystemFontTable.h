#pragma once
#include "Runtime/Fonts/Faces/FontFace.h"
#include <map>
#include <string_view>

/// Names and flags of a face, as FreeType reports them.
struct SystemFontFace {
    const char *familyName, *styleName;
    uint32_t styleFlags, faceFlags;
};

struct SystemFontFile {
    std::map<int, SystemFontFace> faces; // known faces, by their index in the file
    int statedFaceCount = 0;             // 0 means unknown

    int GetFaceCount() const { return std::max(statedFaceCount, faces.empty() ? 0 : faces.rbegin()->first + 1); }
    /// Returns false, and leaves `info` unchanged, if the face is unknown.
    bool LookupFace(int faceIndex, FontFaceInfo& info) const;
};

/// The font files that come with each version of the system, so that listing the installed fonts needn't open them.
/// Most files are known by name only.
class SystemFontTable {
public:
    void FillSystemFontTable(std::string_view systemVersion); // only the first call has an effect
    /// Finds a file by its name without folder and extension, case-sensitively. Returns null if it is unknown.
    const SystemFontFile* FindFile(std::string_view baseName) const;
    size_t GetFileCount() const { return m_Files.size(); }

private:
    std::map<std::string_view, SystemFontFile> m_Files; // the names refer to string literals
};
