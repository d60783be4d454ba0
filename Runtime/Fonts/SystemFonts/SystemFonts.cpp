#include "Runtime/Fonts/SystemFonts/SystemFonts.h"
#include "Platform/App/Device.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Fonts/SystemFonts/SystemFontTable.h"
#include "Runtime/System/SystemQueries.h"
#include <cassert>
#include <optional>
#include <utility>

namespace {
struct SystemFontSource {
    std::vector<std::string> folders;
    std::string systemVersion;
};
using SystemFontFaceMap = std::map<FontRef, SystemFontLocation>;

/// State of the system's fonts. Each part is filled on first use.
struct SystemFontState : Labeled<MemLabel::Font> {
    std::optional<SystemFontSource> source;
    SystemFontTable table;
    std::optional<SystemFontFaceMap> faces;
    std::vector<std::string> fallbackFontNames;
};
SystemFontState* s_State;
} // namespace

void InitSystemFonts() { s_State = new SystemFontState; }
void CleanupSystemFonts() { delete std::exchange(s_State, nullptr); }

void SetSystemFontSource(std::vector<std::string> folders, std::string systemVersion) {
    assert(!s_State->faces);
    s_State->source = {std::move(folders), std::move(systemVersion)};
}

static const SystemFontSource& GetSource() {
    if (!s_State->source) SetSystemFontSource(GetPlatformFontFolders(), App::GetDevice().interfaceVersion);
    return *s_State->source;
}

std::span<const std::string> GetFallbackFontNames() {
    std::vector<std::string>& names = s_State->fallbackFontNames;
    if (names.empty()) {
        names = {"Arial", "Arial Unicode MS", "Microsoft Sans Serif", "Microsoft YaHei", "Gulim", "MS Gothic"};
        for (const std::string& name : GetPlatformFallbackFontNames()) names.push_back(name);
        names.push_back("LastResort");
    }
    return names;
}

// ---- Files

static bool IsFontCollection(std::string_view path) {
    const std::string extension = ToLower(GetPathNameExtension(path));
    return extension == "ttc" || extension == "dfont";
}

static bool IsFontFile(std::string_view path) {
    const std::string extension = ToLower(GetPathNameExtension(path));
    return extension == "ttf" || extension == "otf" || IsFontCollection(path);
}

std::vector<std::string> CollectSystemFontFiles() {
    std::vector<std::string> files;
    for (const std::string& folder : GetSource().folders) {
        std::set<std::string> entries;
        GetFolderContents(folder, entries);
        for (const std::string& path : entries)
            if (IsFontFile(path)) files.push_back(path);
    }
    return files;
}

bool GetFontFileFaceInfo(const std::string& path, int faceIndex, FontFaceInfo& info, int& faceCount) {
    s_State->table.FillSystemFontTable(GetSource().systemVersion);
    const std::string baseName = DeletePathNameExtension(GetLastPathNameComponent(path));
    if (const SystemFontFile* known = s_State->table.FindFile(baseName); known && known->LookupFace(faceIndex, info)) {
        // If the table doesn't state how many faces a collection has, the face after the last known one is tried too.
        const bool mayHaveMore = !known->statedFaceCount && IsFontCollection(path);
        faceCount = std::max(faceCount, mayHaveMore ? known->GetFaceCount() + 1 : known->GetFaceCount());
        return true;
    }
    const FontFace face = FontFace::OpenFile(path, faceIndex);
    if (!face) return false;
    faceCount = face.GetFaceCount();
    info = face.GetInfo();
    return !info.familyName.empty();
}

// ---- Faces

static bool IsCanonicalStyleName(int style, const std::string& name) {
    constexpr const char* kNames[] = {"Regular", "Bold", "Italic", "Bold Italic"};
    return name == kNames[style] || (style == 0 && name == "Book");
}

/// Maps each family and style to its first face, or to a later one whose style name is the canonical one. Light and
/// narrow faces are flagged as plain ones too, but often lack the characters of other writing systems.
static SystemFontFaceMap BuildSystemFontFaceMap() {
    SystemFontFaceMap faces;
    for (const std::string& path : CollectSystemFontFiles()) {
        for (int index = 0, faceCount = 1; index < faceCount; ++index) {
            FontFaceInfo info;
            if (!GetFontFileFaceInfo(path, index, info, faceCount)) continue;
            if (!(info.faceFlags & FontFaceInfo::kFaceScalable)) continue;
            const FontRef key = {info.familyName, info.GetStyle()};
            if (!faces.contains(key) || IsCanonicalStyleName(key.style, info.styleName)) faces[key] = {path, index};
        }
    }
    return faces;
}

const SystemFontLocation* FindSystemFontFace(const FontRef& key) {
    if (!s_State->faces) s_State->faces = BuildSystemFontFaceMap();
    const auto found = s_State->faces->find(key);
    return found == s_State->faces->end() ? nullptr : &found->second;
}
