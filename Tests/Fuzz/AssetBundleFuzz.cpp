// Whatever the bytes are, the player goes on: without the bundle, or with one whose assets load and which can be
// unloaded.
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Load/AssetBundleFiles.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/Support/StoredClasses.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    // Each input gets a new model, so nothing loaded from one can affect the next.
    ObjectModel model({RegisterObjects, RegisterStoredClasses, ClassRegistry::AddClass<AssetBundle>});
    FilesInMemory files;
    // Bytes that are refused as a file, or that yield no bundle, end here, and just the cleanup
    // below remains.
    if (files.Add("CAB", {data, data + size}))
        if (AssetBundle* bundle = CreateAssetBundleForFiles("fuzz", {"CAB"}, nullptr, true)) {
            for (auto& [name, info] : bundle->m_Container) {
                LoadPreloadRange(*bundle, name);
                info.asset.Deref();
            }
            AssetBundleLoadMainAsset(*bundle);
            // The size of the input picks the flag, so both kinds of unloading get tried and a
            // given input repeats exactly.
            UnloadAssetBundle(*bundle, size % 2);
        }
    // Runs on every path, and while the model still exists, since that is destroyed on return.
    DeletePreloadManager();
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    ObjectModel model({RegisterObjects, RegisterStoredClasses, ClassRegistry::AddClass<AssetBundle>});
    Item* item = CreateObject<Item>();
    GameObject* lamp = GameObject::Create("lamp");
    auto* bundle = CreateObject<AssetBundle>();
    bundle->m_PreloadTable = {item, lamp};
    // The numbers are a start and a count in the preload table: the item is entry 0, the lamp
    // entry 1, and the main asset takes both.
    bundle->m_Container.emplace("item", AssetBundle::AssetInfo{0, 1, item});
    bundle->m_Container.emplace("lamp", AssetBundle::AssetInfo{1, 1, lamp});
    bundle->m_MainAsset = {0, 2, item};
    // The lamp's transform is an object of its own, so it has to be listed for the file to contain
    // it.
    const std::vector<Object*> objects = {bundle, item, lamp, lamp->GetTransform()};
    return {ToSeed(WriteSerializedFile(objects))};
}
