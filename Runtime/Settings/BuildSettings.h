#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <map>
#include <string>

/// The game's levels, and the engine features that their content needs.
class BuildSettings : public GlobalGameManager {
    ENGINE_CLASS(BuildSettings, GlobalGameManager, 141)
public:
    std::vector<std::string> levels = {""};               // paths of the scenes; a game has at least one
    std::string GetLevelPathName(int index) const;        // the level's file; empty for an invalid index
    std::string GetLevelName(int index) const;            // the scene's file name without extension, or empty
    int GetLevelIndexByName(std::string_view name) const; // ignores case; -1 if there is none
    unsigned GetRuntimeClassHash(ClassID id) const;       // 0 if there is none

    std::string version = "1.6.0";                                 // the engine version that the content was built with
    uint32_t GetContentVersion() const { return m_VersionNumber; } // as VersionStringToNumber packs it

    bool hasRenderTexture = true;
    bool isEmbedded = false;
    bool hasShadows = true, hasSoftShadows = true, hasLocalLightShadows = true;
    bool enableDynamicBatching = true;
    bool isDebugBuild = true;
    bool usesOnMouseEvents = true; // whether scripts receive OnMouseDown and the like
    bool hasOculusPlugin = false;

    void AwakeAfterLoad(AwakeMode mode) override;

private:
    uint32_t m_VersionNumber = 0;
    std::string m_AuthToken;
    std::map<int, unsigned> m_RuntimeClassHashes;
    bool m_Reserved[7] = {}; // kept only to write the settings as they were read
};
BuildSettings& GetBuildSettings();
bool IsBuildSettingsPresent();
