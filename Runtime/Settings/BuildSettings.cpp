#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Core/Text/Numbers.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void BuildSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(levels, "levels");
    transfer.Transfer(hasRenderTexture, "hasRenderTexture");
    for (int i = 0; i < 5; ++i) transfer.Transfer(m_Reserved[i], "reserved");
    transfer.Transfer(isEmbedded, "isEmbedded");
    transfer.Transfer(m_Reserved[5], "reserved");
    transfer.Transfer(hasShadows, "hasShadows");
    transfer.Transfer(hasSoftShadows, "hasSoftShadows");
    transfer.Transfer(hasLocalLightShadows, "hasLocalLightShadows");
    transfer.Transfer(m_Reserved[6], "reserved");
    transfer.Transfer(enableDynamicBatching, "enableDynamicBatching");
    transfer.Transfer(isDebugBuild, "isDebugBuild");
    transfer.Transfer(usesOnMouseEvents, "usesOnMouseEvents");
    transfer.Transfer(hasOculusPlugin, "hasOculusPlugin");
    transfer.Align();
    transfer.Transfer(version, "m_Version");
    transfer.Transfer(m_AuthToken, "m_AuthToken");
    transfer.Transfer(m_RuntimeClassHashes, "runtimeClassHashes");
}
IMPLEMENT_TRANSFER(BuildSettings)

BuildSettings& GetBuildSettings() { return *GetManagerInSlot<BuildSettings>(ManagerSlot::BuildSettings); }
bool IsBuildSettingsPresent() { return GetManagerInSlot(ManagerSlot::BuildSettings); }

void BuildSettings::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (levels.empty()) levels.emplace_back();
    m_VersionNumber = VersionStringToNumber(version);
}

std::string BuildSettings::GetLevelPathName(int index) const {
    if (index < 0 || index >= int(levels.size())) return "";
    return index ? "level" + IntToString(index - 1) : "mainData";
}

std::string BuildSettings::GetLevelName(int index) const {
    if (index < 0 || index >= int(levels.size())) return "";
    return DeletePathNameExtension(GetLastPathNameComponent(levels[size_t(index)]));
}

int BuildSettings::GetLevelIndexByName(std::string_view name) const {
    for (int index = 0; index < int(levels.size()); ++index)
        if (StrICmp(GetLevelName(index), name) == 0) return index;
    return -1;
}

unsigned BuildSettings::GetRuntimeClassHash(ClassID id) const {
    auto found = m_RuntimeClassHashes.find(id);
    return found == m_RuntimeClassHashes.end() ? 0 : found->second;
}
