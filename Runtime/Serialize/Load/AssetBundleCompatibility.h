#pragma once
#include "Runtime/Serialize/Load/AssetBundle.h"

namespace Script {
struct Type;
}
struct TypeTree;

/// Whether this game's scripts and this player can read the bundle's objects. If not, the error says what to do, and
/// warnings say which classes differ.
bool CheckAssetBundleCompatibility(const AssetBundle& bundle, const std::string& bundleName, std::string& error);

/// Of the types, names and order of all stored fields: when it is the same, one reads what the other wrote. Whoever
/// builds bundles stores it.
uint32_t GetLayoutHash(const TypeTree& tree);
uint32_t GetScriptLayoutHash(const Script::Type& type);
