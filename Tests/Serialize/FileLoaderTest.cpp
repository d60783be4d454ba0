/*
 * Writes objects to bytes, destroys the originals and loads them back through a FileLoader, either
 * all at once through a queue or when a reference to them is followed. Objects read on another
 * thread stay out of InstanceIDMap until the main thread registers or integrates them. A loader
 * has to be installed before references into its file are followed.
 */
#include "Runtime/Serialize/File/FileLoader.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Tests/Serialize/Support.h"
#include <thread>

namespace {
/// "top" refers to "below" and to the item.
std::vector<Object*> MakeLevel(Item* item) {
    GameObject *top = GameObject::Create("top"), *below = GameObject::Create("below");
    below->GetTransform()->SetParent(top->GetTransform(), SetParentMode::KeepLocalPose);
    below->GetTransform()->SetLocalPosition({1, 2, 3});
    Scripted* script = top->AddComponent<Scripted>();
    script->m_Target = below->GetTransform();
    script->m_Item = item;
    auto objects = ObjectAccess::ObjectsOf(*top);
    std::vector<Object*> all(objects.begin(), objects.end());
    // Being last, the item gets local ID 6, after the five objects of the hierarchy: two game
    // objects, two transforms and the script.
    all.push_back(item);
    return all;
}

// With the originals gone, whatever a test finds later must have come from the bytes.
SerializedBytes WriteAndDestroy(const std::vector<Object*>& objects) {
    SerializedBytes bytes = WriteSerializedFile(objects);
    for (Object* object : objects) DestroyObjectChecked(object);
    FreeDestroyedObjects();
    return bytes;
}
} // namespace

TEST_F(SerializeTest, ALevelIsReadOnAnotherThreadAndWokenOnTheMainOne) {
    const SerializedBytes bytes = WriteAndDestroy(MakeLevel(Make("stone")));
    FileLoader loader(bytes, 10000, "level0");
    ASSERT_TRUE(loader.IsOpen());
    ObjectLoader::installed = &loader;
    LoadedObjectQueue queue;
    // Waits for the thread at once, so the next check sees a finished read whose objects are not
    // registered yet.
    std::thread([&] { loader.ReadAll(queue); }).join();
    EXPECT_EQ(InstanceIDMap::Find(loader.IDOf(1)), nullptr);
    queue.RegisterAll();
    queue.AwakeAll(kAwakeFromFileThreaded);
    auto* top = DynamicCast<GameObject>(InstanceIDMap::Find(loader.IDOf(1)));
    ASSERT_NE(top, nullptr);
    EXPECT_STREQ(top->GetName(), "top");
    auto* script = top->FindComponent<Scripted>();
    EXPECT_EQ(script->m_Target, top->GetTransform()->GetChild(0));
    EXPECT_EQ(script->m_Target->GetPosition(), (Vector3f{1, 2, 3}));
    EXPECT_STREQ(script->m_Item->GetName(), "stone");
    EXPECT_EQ(script->m_Item->m_Log, "threaded awake3 ");
    DestroyObjectChecked(top);
    // Once destroyed, an object is not loaded from the file a second time.
    EXPECT_EQ(PPtrToObject(loader.IDOf(1)), nullptr);
}

TEST_F(SerializeTest, ObjectsLoadOnFirstUse) {
    Item *x = Make("x"), *y = Make("y", nullptr, x);
    x->m_Next = y;
    const SerializedBytes bytes = WriteAndDestroy({x, y});
    FileLoader loader(bytes, 100, "sharedassets0.assets");
    ObjectLoader::installed = &loader;
    PPtr<Item> px(loader.IDOf(1)), py(loader.IDOf(2));
    EXPECT_EQ(px->m_Log, "awake1 ");
    // x refers to y, yet loading x leaves y unread until a reference to y is followed.
    EXPECT_EQ(InstanceIDMap::Find(loader.IDOf(2)), nullptr);
    EXPECT_EQ(PPtr<Transform>(loader.IDOf(2)).Deref(), nullptr); // of another class
    EXPECT_STREQ(px->m_Next->GetName(), "y");
    DestroyObjectChecked(py);
    EXPECT_EQ(py.Deref(), nullptr);
    DestroyObjectChecked(px);
    FreeDestroyedObjects();

    // The first loader does not bring destroyed objects back, so a new one is needed. The second
    // thread can follow references between the objects it loads at once, but the main thread finds
    // them only after IntegrateLoadedObjects.
    FileLoader again(bytes, 1000);
    ObjectLoader::installed = &again;
    std::thread([&] { EXPECT_STREQ(PPtr<Item>(again.IDOf(1))->m_Next->GetName(), "y"); }).join();
    EXPECT_EQ(InstanceIDMap::Find(again.IDOf(1)), nullptr);
    again.IntegrateLoadedObjects();
    EXPECT_EQ(static_cast<Item*>(InstanceIDMap::Find(again.IDOf(1)))->m_Log, "threaded awake3 ");
}

TEST_F(SerializeTest, AGameObjectLoadsWithItsWholeHierarchy) {
    const SerializedBytes bytes = WriteAndDestroy(MakeLevel(Make("stone")));
    FileLoader loader(bytes, 100, "sharedassets1.assets");
    ObjectLoader::installed = &loader;
    // Asking for the child's transform also brings in its parent and the game object at the top,
    // though not the item that the script refers to.
    PPtr<Transform> below(loader.IDOf(5)); // the deepest object first
    EXPECT_STREQ(below->GetParent()->GetName(), "top");
    EXPECT_NE(InstanceIDMap::Find(loader.IDOf(1)), nullptr);
    EXPECT_EQ(InstanceIDMap::Find(loader.IDOf(6)), nullptr); // the item is no part of it
}
