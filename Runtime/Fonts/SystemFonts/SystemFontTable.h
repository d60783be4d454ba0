#pragma once
#include "Runtime/Fonts/Faces/FontFace.h"
#include <map>
#include <string_view>

/// What FreeType would report of a face.
struct SystemFontFace {
    const char *familyName, *styleName;
    uint32_t styleFlags, faceFlags;
};

struct SystemFontFile {
    std::map<int, SystemFontFace> faces; // those that are known, by index
    int statedFaceCount = 0;             // 0 when that is not known

    int GetFaceCount() const { return std::max(statedFaceCount, faces.empty() ? 0 : faces.rbegin()->first + 1); }
    bool LookupFace(int faceIndex, FontFaceInfo& info) const; // false leaves the info as it was
};

/// The font files that come with each version of the system, so that listing the installed fonts needn't open them.
/// Most files are known by name only.
class SystemFontTable {
public:
    void FillSystemFontTable(std::string_view systemVersion); // once: later calls change nothing
    /// By its name without folder and extension, in its exact case. Null when the table hasn't got it.
    const SystemFontFile* FindFile(std::string_view baseName) const;
    size_t GetFileCount() const { return m_Files.size(); }

private:
    std::map<std::string_view, SystemFontFile> m_Files; // the names are constants
};
