// Whatever the bytes are, the player goes on: without the file, or with objects that hold together. The tests try
// damaged files; libFuzzer looks for more, best when it starts from a folder with a good one:
//     sources=$(find Runtime/{Serialize/{File,Stream,Persistent},Objects,Transfer,Threads,Math,Core} -name '*.cpp')
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -D__SANITIZE_ADDRESS__ -I. $sources
//         Platform/App/{Folders,PhysicalMemory}.cpp Tests/Support/{StoredClasses,FilesInMemory}.cpp
//         Tests/Fuzz/SerializedFileFuzz.cpp -lz -lcrypto -o build/fuzz
//     build/fuzz FOLDER
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/Support/StoredClasses.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ObjectModel model({RegisterObjects, RegisterStoredClasses});
    FilesInMemory files;
    if (!files.Add("fuzz", {data, data + size})) return 0;
    LoadedObjectQueue queue;
    files.ReadLevel("fuzz", queue);
    queue.RegisterAll();
    files.manager.AwakeQueuedObjects(queue);
    for (auto [id, classID] : files.manager.ListObjects("fuzz")) PPtrToObject(id); // as assets
    const auto objects = FindObjectsOfClass(Object::kClassID, true);
    for (Transform* transform : FindObjectsOfClass<Transform>()) transform->GetPosition();
    WriteSerializedFile(objects);
    return 0;
}
