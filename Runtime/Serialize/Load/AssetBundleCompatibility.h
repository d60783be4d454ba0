#pragma once
#include "Runtime/Serialize/Load/AssetBundle.h"

namespace Script {
struct Type;
}
struct TypeTree;

/// Whether this game's scripts and this player can read the bundle's objects. If not, the error says what to do, and
/// warnings say which classes differ.
bool CheckAssetBundleCompatibility(const AssetBundle& bundle, const std::string& bundleName, std::string& error);

/// A hash of the types, names and order of all stored fields. Classes with equal hashes can read each other's data. The
/// builder of a bundle stores it.
uint32_t GetLayoutHash(const TypeTree& tree);
uint32_t GetScriptLayoutHash(const Script::Type& type);
