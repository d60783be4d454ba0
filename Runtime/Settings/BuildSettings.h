#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <map>
#include <string>

/// What the game was built from: its levels, by index, and what their content needs.
class BuildSettings : public GlobalGameManager {
    ENGINE_CLASS(BuildSettings, GlobalGameManager, 141)
public:
    // Levels have the name of their scene's file, without folder and extension.
    std::vector<std::string> levels = {""};                        // paths of the scenes; a game has at least one
    std::string GetLevelPathName(int index) const;                 // of its file; empty for one that there isn't
    std::string GetLevelName(int index) const;                     // likewise
    int GetLevelIndexByName(std::string_view name) const;          // -1 when there is none; capitals make no difference
    unsigned GetRuntimeClassHash(ClassID id) const;                // 0 when there is none
    std::string version = "1.6.0";                                 // of the engine that the content was built with
    uint32_t GetContentVersion() const { return m_VersionNumber; } // compare with VersionStringToNumber

    bool hasRenderTexture = true;
    bool isEmbedded = false;
    bool hasShadows = true, hasSoftShadows = true, hasLocalLightShadows = true;
    bool enableDynamicBatching = true;
    bool isDebugBuild = true;
    bool usesOnMouseEvents = true; // scripts hear what the mouse does to their objects
    bool hasOculusPlugin = false;

    void AwakeAfterLoad(AwakeMode mode) override;

private:
    uint32_t m_VersionNumber = 0;
    std::string m_AuthToken;
    std::map<int, unsigned> m_RuntimeClassHashes;
    bool m_Reserved[7] = {}; // kept so that the settings can be written as they were read
};
BuildSettings& GetBuildSettings();
bool IsBuildSettingsPresent();
