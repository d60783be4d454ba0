// Whatever the bytes are, the player goes on: without the file, or with objects that hold together.
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Tests/Fuzz/Fuzz.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/Support/StoredClasses.h"

// Takes the bytes the way a level goes: read into a queue, registered, then awakened. The steps
// keep this order because waking works on objects that are already registered.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    ObjectModel model({RegisterObjects, RegisterStoredClasses});
    FilesInMemory files;
    if (!files.Add("fuzz", {data, data + size})) return 0;
    LoadedObjectQueue queue;
    files.ReadLevel("fuzz", queue);
    queue.RegisterAll();
    files.manager.AwakeQueuedObjects(queue);
    // Reading the level need not have touched each listed object, so each one is also looked up by
    // its ID. The lookup is made for its effect, and its result is dropped.
    for (auto [id, classID] : files.manager.ListObjects("fuzz")) PPtrToObject(id); // loads them as assets
    const auto objects = FindObjectsOfClass(Object::kClassID, true);
    // The positions and the written file are thrown away. Both calls make the engine follow the
    // parents and references that the bytes have set up.
    for (Transform* transform : FindObjectsOfClass<Transform>()) transform->GetPosition();
    WriteSerializedFile(objects);
    return 0;
}

// One file in which objects refer to each other in several ways: a child to its parent, a
// component to a transform and to an item with an array. Changed bytes thus soon give broken
// references and lengths.
std::vector<FuzzSeed> MakeFuzzSeeds() {
    ObjectModel model({RegisterObjects, RegisterStoredClasses});
    GameObject *parent = GameObject::Create("parent"), *child = GameObject::Create("child");
    child->GetTransform()->SetParent(parent->GetTransform(), SetParentMode::KeepLocalPose);
    auto* scripted = child->AddComponent<Scripted>();
    scripted->m_Target = parent->GetTransform();
    scripted->m_Item = CreateObject<Item>();
    scripted->m_Item->m_Numbers = {1, 2, 3};
    return {ToSeed(WriteSerializedFile(FindObjectsOfClass(Object::kClassID, true)))};
}
