#include "Runtime/Bindings/Loading/BindLoading.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptClass.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/Load/AssetBundleCreateOperation.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Serialize/Load/ResourceManager.h"
#include "Runtime/TextAssets/TextAsset.h"
#include "ScriptApi/Object/Component.h"
#include "ScriptApi/Resources/AssetBundleCreateRequest.h"
#include "ScriptApi/Resources/RegisterResourceTypes.h"
#include "ScriptApi/Resources/TextAsset.h"
#include "ScriptCore/Exception.h"

namespace Api = UlmarEngine;

namespace {
using Script::Ref;
using Script::String;
using Script::Type;

const Type& NotNull(const Type* type) {
    if (!type) throw Api::NullReferenceException("(null)");
    return *type;
}

/// Returns the object if it is of the type. For a game object of another type, returns its component of the type.
Ref<Api::Object> FindOfType(Object& object, const Type& type) {
    const Ref<Api::Object> half = Wrap<Api::Object>(&object);
    if (!half || type.IsAssignableFrom(half->GetType())) return half;
    const auto gameObject = half.As<Api::GameObject>();
    if (!gameObject) return nullptr;
    return gameObject->GetComponent(&type);
}

// ---- assets of the game and of the engine

Ref<Api::Object> LoadResource(const String& path, const Type* systemType) {
    const Type& type = NotNull(systemType);
    const ResourceManager* resources = GetResourceManager();
    if (!resources) return nullptr;
    const auto [first, last] = resources->FindPathEntries(path.Utf8());
    for (auto entry = first; entry != last; ++entry) {
        Object* object = entry->second;
        if (!object) continue;
        resources->LoadDependencies(object->GetInstanceID());
        if (Ref<Api::Object> found = FindOfType(*object, type)) return found;
    }
    return nullptr;
}

Ref<Api::Object> GetBuiltinResource(const Type* systemType, const String& path) {
    const Type& type = NotNull(systemType);
    const std::string name = path.Utf8();
    if (name.empty()) throw Api::ArgumentException("Invalid path");
    const Ref<Api::Object> half =
        Wrap<Api::Object>(GetBuiltinResourceTable().GetResource(GetEngineClassIDOfScriptClass(type), name));
    return half && type.IsAssignableFrom(half->GetType()) ? half : nullptr;
}

// ---- bundles

Ref<Api::Object> AssetBundleLoadAsset(const Api::AssetBundle* self, const String& name, const Type* systemType) {
    const auto& bundle = Unwrap<AssetBundle>(self);
    const Type& type = NotNull(systemType);
    const auto [first, last] = bundle.m_Container.equal_range(ToLower(name.Utf8()));
    for (auto entry = first; entry != last; ++entry) {
        Object* object = entry->second.asset;
        Ref<Api::Object> found = object ? FindOfType(*object, type) : nullptr;
        if (!found) continue;
        bundle.LoadPreloadRange(entry->second);
        return found;
    }
    return nullptr;
}

AssetBundleCreateOperation& OperationOf(const Api::AssetBundleCreateRequest* self) {
    if (!self->m_Ptr) throw Api::NullReferenceException("GetRef");
    return static_cast<AssetBundleCreateOperation&>(*static_cast<AsyncOperation*>(self->m_Ptr));
}

Script::Array<uint8_t> GetBytes(const Api::TextAsset* self) {
    const std::string& bytes = Unwrap<TextAsset>(self).GetScript();
    return Script::Array<uint8_t>(bytes.begin(), bytes.end());
}
} // namespace

static void BindResourceNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Resources::Load", LoadResource);
    binder.Bind("UlmarEngine.Resources::GetBuiltinResource", GetBuiltinResource);
    binder.Bind("UlmarEngine.AssetBundle::Load", AssetBundleLoadAsset);
    binder.Bind(
        "UlmarEngine.AssetBundle::get_mainAsset", +[](const Api::AssetBundle* self) {
            return Wrap<Api::Object>(AssetBundleLoadMainAsset(Unwrap<AssetBundle>(self)));
        });
    binder.Bind(
        "UlmarEngine.AssetBundle::Unload",
        +[](Api::AssetBundle* self, bool unloadAll) { UnloadAssetBundle(Unwrap<AssetBundle>(self), unloadAll); });
    binder.Bind(
        "UlmarEngine.AssetBundleCreateRequest::get_assetBundle", +[](const Api::AssetBundleCreateRequest* self) {
            return Wrap<Api::AssetBundle>(OperationOf(self).GetAssetBundle());
        });
    binder.Bind(
        "UlmarEngine.AssetBundleCreateRequest::DisableCompatibilityChecks",
        +[](Api::AssetBundleCreateRequest* self) { OperationOf(self).DisableCompatibilityChecks(); });
    binder.Bind(
        "UlmarEngine.TextAsset::get_text",
        +[](const Api::TextAsset* self) -> String { return Unwrap<TextAsset>(self).GetScript().c_str(); });
    binder.Bind("UlmarEngine.TextAsset::get_bytes", GetBytes);
}

void BindLoading() {
    Api::RegisterResourceTypes();
    BindNatives(BindResourceNatives);
}
