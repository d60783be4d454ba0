#pragma once
#include "SaveKit/Settings/KS9FilenameData.h"
#include "ScriptCore/Stream.h"

namespace UlmarEngine::SaveKit {

enum class OptimizeMode {
    Fast,     ///< whole files in memory
    LowMemory ///< through one small buffer
};
enum class SaveFormat { Binary };
enum class EncryptionType { AES128, Obfuscate };
enum class KS9FileMode {
    Create, ///< replaces the stored data, whole or not at all
    Append,
    Open ///< overwrites the start of an existing file
};

/// How one operation is done. New settings have the game's defaults (KS9GlobalSettings), which the first ones load.
struct KS9Settings {
    KS9Settings();
    explicit KS9Settings(const String& identifier);
    explicit KS9Settings(SaveLocation saveLocation);
    KS9Settings Clone() const;                         ///< with the default format and buffer size
    KS9Settings Clone(const String& identifier) const; ///< with the identifier's parameters
    bool operator==(const KS9Settings&) const = default;

    KS9FilenameData filenameData;
    const String& tag() const { return filenameData.tag; }
    void SetTag(const String& tag) { filenameData.tag = tag; }
    bool IsImageFile() const;

    SaveLocation saveLocation;
    OptimizeMode optimizeMode;
    SaveFormat format;
    KS9FileMode fileMode = KS9FileMode::Create;
    int32_t bufferSize;
    String name = "Settings"; ///< for the game's own use

    bool encrypt;
    String encryptionPassword;
    EncryptionType encryptionType;
    String webUsername, webPassword, webFilename;

    // What is stored of a mesh.
    bool saveNormals = true, saveUV = true, saveUV2 = true, saveTangents = true;
    bool saveSubmeshes = true, saveSkinning = true, saveColors = true;
    static constexpr uint8_t meshSettingsCount = 7;
    Bytes MeshSettingsToByteArray() const;              ///< the count of flags, then each flag
    void MeshSettingsFromByteArray(const Bytes& flags); ///< without that count; older files have fewer flags
};

} // namespace UlmarEngine::SaveKit
