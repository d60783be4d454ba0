/*
 * Builds the settings of one operation and turns their mesh flags into bytes and back. The
 * constructors with an argument first run the default one, which loads the game's defaults if need
 * be and copies them, and then apply their argument on top. Clones keep the source's choices
 * except for the format and the buffer size.
 */
#include "SaveKit/Settings/KS9Settings.h"
#include "SaveKit/Settings/KS9GlobalSettings.h"

namespace UlmarEngine::SaveKit {

/// What is stored of a mesh, in the stored order.
constexpr bool KS9Settings::*kMeshFlags[KS9Settings::meshSettingsCount] = {
    &KS9Settings::saveNormals,   &KS9Settings::saveUV,       &KS9Settings::saveUV2,   &KS9Settings::saveTangents,
    &KS9Settings::saveSubmeshes, &KS9Settings::saveSkinning, &KS9Settings::saveColors};

KS9Settings::KS9Settings() {
    using Global = KS9GlobalSettings;
    if (!Global::hasInitialized) Global::LoadDefaults();
    saveLocation = Global::defaultSaveLocation;
    optimizeMode = Global::defaultOptimizeMode;
    format = Global::defaultFormat;
    bufferSize = Global::defaultBufferSize;
    encrypt = Global::defaultEncrypt;
    encryptionPassword = Global::defaultEncryptionPassword;
    encryptionType = Global::defaultEncryptionType;
    webUsername = Global::defaultWebUsername;
    webPassword = Global::defaultWebPassword;
    webFilename = Global::defaultWebFilename;
}

KS9Settings::KS9Settings(const String& identifier) : KS9Settings() {
    // The defaults have to be in place by now, as the identifier is parsed against these settings.
    filenameData = KS9FilenameData(identifier, *this);
}
KS9Settings::KS9Settings(SaveLocation location) : KS9Settings() { saveLocation = location; }

KS9Settings KS9Settings::Clone() const {
    KS9Settings clone = *this;
    clone.format = KS9GlobalSettings::defaultFormat;
    clone.bufferSize = KS9GlobalSettings::defaultBufferSize;
    return clone;
}

KS9Settings KS9Settings::Clone(const String& identifier) const {
    KS9Settings clone = Clone();
    // Takes the clone and not this object, so that the identifier's parameters reach the copy and
    // the source stays unchanged.
    clone.filenameData = KS9FilenameData(identifier, clone);
    return clone;
}

bool KS9Settings::IsImageFile() const {
    const String extension = filenameData.extension.ToLower();
    return extension == ".png" || extension == ".jpg" || extension == ".jpeg";
}

Bytes KS9Settings::MeshSettingsToByteArray() const {
    // With every flag on, the result is 7, 1, 1, 1, 1, 1, 1, 1.
    Bytes bytes = {meshSettingsCount};
    for (const auto flag : kMeshFlags) bytes.Add(this->*flag);
    return bytes;
}

void KS9Settings::MeshSettingsFromByteArray(const Bytes& flags) {
    constexpr int kFewestFlags = 4;
    if (flags.Count() < kFewestFlags) return;
    // Flags that the input lacks keep their values: five bytes set the first five of kMeshFlags
    // and leave saveSkinning and saveColors alone. Bytes after the seventh are ignored.
    for (int i = 0; i < std::min<int>(flags.Count(), meshSettingsCount); ++i) this->*kMeshFlags[i] = flags[i] != 0;
}

} // namespace UlmarEngine::SaveKit
