// Whatever the bytes are, the player goes on: without the bundle, or with one whose assets load and which can be
// unloaded. The tests try damaged bundles; libFuzzer looks for more, best when it starts from a folder with a good one:
//     sources=$(find ScriptCore Runtime/{Serialize,Objects,Transfer,Threads,Math,Core,WebContainer}
//         Platform/{App,Gles} Tests/Support/{StoredClasses,FilesInMemory}.cpp Tests/Fuzz/AssetBundleFuzz.cpp
//         -name '*.cpp' ! -name RegisterLoading.cpp)
//     packages="sdl2 cairo libplist-2.0 icu-i18n liblzma zlib libcrypto glesv2 egl"
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -D__SANITIZE_ADDRESS__ -I. $sources
//         -idirafter $(gcc -print-file-name=include) $(pkg-config --cflags --libs $packages)
//         $(gcc -print-file-name=libbacktrace.a) -o build/fuzz
//     build/fuzz FOLDER
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/Load/AssetBundleFiles.h"
#include "Runtime/Serialize/Load/PreloadManager.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/Support/StoredClasses.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ObjectModel model({RegisterObjects, RegisterStoredClasses, ClassRegistry::AddClass<AssetBundle>});
    FilesInMemory files;
    if (files.Add("CAB", {data, data + size}))
        if (AssetBundle* bundle = CreateAssetBundleForFiles("fuzz", {"CAB"}, nullptr, true)) {
            for (auto& [name, info] : bundle->m_Container) {
                LoadPreloadRange(*bundle, name);
                info.asset.Deref();
            }
            AssetBundleLoadMainAsset(*bundle);
            UnloadAssetBundle(*bundle, size % 2);
        }
    DeletePreloadManager();
    return 0;
}
