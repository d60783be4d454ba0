#include "Runtime/Serialize/Load/AssetBundleCompatibility.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/Serialize/Script/ScriptFields.h"
#include "Runtime/Transfer/TypeTree.h"
#include "Runtime/Transfer/TypeTreeBuildTransfer.h"

static uint32_t UpdateLayoutHash(uint32_t state, const TypeTree& node) {
    state = CRC32Update(state, node.type.c_str(), node.type.size() + 1);
    state = CRC32Update(state, node.name.c_str(), node.name.size() + 1);
    const uint32_t layout[] = {uint32_t(node.version), node.metaFlags & kIsAligned, uint32_t(node.children.size())};
    state = CRC32Update(state, layout, sizeof layout);
    for (auto& child : node.children) state = UpdateLayoutHash(state, *child);
    return state;
}

uint32_t GetLayoutHash(const TypeTree& tree) { return CRC32End(UpdateLayoutHash(CRC32Begin(), tree)); }

uint32_t GetScriptLayoutHash(const Script::Type& type) {
    TypeTree tree;
    TypeTreeBuildTransfer transfer(tree, nullptr, 0);
    transfer.BeginField("Base", "ScriptBehaviour", nullptr, 0);
    BuildScriptInstanceTypeTree(transfer, nullptr, SerializationCommandCache(type));
    transfer.EndField();
    return GetLayoutHash(tree);
}

static bool AreScriptsCompatible(const AssetBundle& bundle) {
    bool areCompatible = true;
    for (const AssetBundle::ScriptInfo& script : bundle.m_ScriptCompatibility) {
        const Script::Type* type =
            Script::Type::Find(script.nameSpace.empty() ? script.className : script.nameSpace + "." + script.className);
        const uint32_t supported = type ? GetScriptLayoutHash(*type) : script.hash;
        if (supported == script.hash) continue;
        ReportWarning("AssetBundle loading failed because the %s script serialization hash does not match. Supported: "
                      "%08x, loading: %08x\n",
                      script.className.c_str(), supported, script.hash);
        areCompatible = false;
    }
    return areCompatible;
}

static bool AreClassesCompatible(const AssetBundle& bundle) {
    bool areCompatible = true;
    for (auto [classID, hash] : bundle.m_ClassCompatibility) {
        const uint32_t supported = gLoadingCallbacks.getRuntimeClassHash(classID);
        if (!supported || supported == hash) continue;
        ReportWarning("AssetBundle loading failed because the %s class serialization hash does not match. Supported: "
                      "%08x, loading: %08x\n",
                      ClassRegistry::ClassIDToName(classID), supported, hash);
        areCompatible = false;
    }
    return areCompatible;
}

bool CheckAssetBundleCompatibility(const AssetBundle& bundle, const std::string& bundleName, std::string& error) {
    const char* format =
        !AreScriptsCompatible(bundle)
            ? "The asset bundle '%s' could not be loaded because it references scripts that are not compatible with "
              "the currently loaded ones. Rebuild the AssetBundle to fix this error."
        : !AreClassesCompatible(bundle)
            ? "The asset bundle '%s' could not be loaded because it contains run-time classes of incompatible "
              "version. Rebuild the AssetBundle to fix this error."
        : !bundle.m_RuntimeCompatibility
            ? "The asset bundle '%s' could not be loaded because it is not compatible with this newer version of the "
              "Ulmar runtime. Rebuild the AssetBundle to fix this error."
            : nullptr;
    error = format ? FormatString(format, bundleName.c_str()) : "";
    return !format;
}
