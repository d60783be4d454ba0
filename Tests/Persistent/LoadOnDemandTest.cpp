// Objects that load on demand, and their files.
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Serialize/Persistent/PersistentFile.h"
#include "Tests/Persistent/World.h"
#include "Tests/Support/TemporaryFolder.h"

namespace {
/// A temporary folder of files that serves as the player's data folder.
struct DataFolder : TemporaryFolder {
    // File names are relative to the current directory, so Write needs a living DataFolder. The
    // destructor leaves the folder before the base class is destroyed.
    DataFolder() { SetCurrentDirectory(path); }
    ~DataFolder() { SetCurrentDirectory(""); }
    static void Write(const char* name, const SerializedBytes& bytes) {
        WriteBytesToFile(bytes.data(), bytes.size(), name);
    }
};
} // namespace

TEST_F(PersistentTest, ReferencesLeadFromFileToFile) {
    Item *near = Make("near"), *far = Make("far"), *lost = Make("lost");
    near->m_Next = far;
    far->m_Next = near;
    far->m_Owned = lost;
    SerializedFileWriter writer;
    writer.Add("level0", *near);
    writer.Add("shared", *lost);
    writer.Add("shared", *far);
    // Far's reference to lost now leads to object 1 of "missing", a file that is never written.
    writer.AddExisting("missing", 1, lost->GetInstanceID());
    DataFolder folder;
    DataFolder::Write("level0", writer.Write("level0"));
    DataFolder::Write("shared", writer.Write("shared"));
    // With the originals gone, whatever is found below must have come from the files.
    for (Item* item : {near, far, lost}) DestroyObjectChecked(item);
    FreeDestroyedObjects();

    near = Load("level0", 1);
    ASSERT_NE(near, nullptr);
    // File names ignore case, and an object that is loaded is returned again, not read twice.
    EXPECT_EQ(Load("LEVEL0", 1), near);
    EXPECT_EQ(near->m_Log, "awake1 ");
    EXPECT_TRUE(near->IsPersistent());
    EXPECT_FALSE(manager.IsFileOpen("shared"));
    // Following the reference is what opens "shared"; loading near only gave far an ID.
    far = near->m_Next;
    ASSERT_NE(far, nullptr);
    EXPECT_STREQ(far->GetName(), "far");
    EXPECT_EQ(far->m_Next.GetInstanceID(), near->GetInstanceID());
    EXPECT_NE(far->m_Owned.GetInstanceID(), 0); // it has an ID, though its file is missing
    EXPECT_FALSE(CanResolveInstanceID(far->m_Owned.GetInstanceID()));
    EXPECT_EQ(far->m_Owned.Deref(), nullptr);

    manager.UnloadUnusedFiles();
    EXPECT_EQ(TakePrintedText(),
              "Unloading 2 Unused Serialized files (Serialized files now loaded: 0 / Dirty serialized files: 0)\n");
    const InstanceID id = far->GetInstanceID();
    // Far is removed from memory but keeps its ID, which is enough to load it again.
    DeleteObjectUnlocked(*far);
    EXPECT_STREQ(PPtr<Item>(id)->GetName(), "far"); // from the file, which opens again
}

TEST_F(PersistentTest, FilesInMemoryStayUntilTheyAreUnloaded) {
    // WriteAndDestroy numbers the objects from 1 in the order given, so a is 1 and b is 2.
    ASSERT_TRUE(files->Add("bundle", WriteAndDestroy({Make("a"), Make("b")})));
    EXPECT_TRUE(manager.IsMemoryFile("Bundle"));
    EXPECT_EQ(manager.ClassIDForLocal("bundle", 2), Item::kClassID);
    EXPECT_EQ(manager.ClassIDForLocal("bundle", 3), -1);
    Item* a = Load("bundle", 1);
    // Asking for b's ID doesn't load b, so only a is listed as loaded.
    const InstanceID b = files->IDOf("bundle", 2);
    EXPECT_THAT(manager.CollectLoadedObjectsOfFile("bundle"), ElementsAre(a->GetInstanceID()));
    // A file in memory survives this call, so b can still be loaded from it.
    manager.UnloadUnusedFiles();
    EXPECT_TRUE(CanResolveInstanceID(b));
    manager.UnloadFile("bundle");
    EXPECT_FALSE(CanResolveInstanceID(b));
    EXPECT_EQ(PPtrToObject(b), nullptr);
    // Forgetting the IDs leaves loaded objects alone, but b gets a different ID when asked for
    // again.
    manager.ForgetFileInstanceIDs("bundle");
    EXPECT_TRUE(IsLoaded(a->GetInstanceID()));
    EXPECT_NE(files->IDOf("bundle", 2), b);
}

TEST_F(PersistentTest, ADamagedFileIsReportedOnce) {
    DataFolder folder;
    const SerializedBytes good = WriteAndDestroy({Make("a")});
    SerializedBytes bytes = good;
    bytes[50] = 0xff; // in the list of objects
    DataFolder::Write("damaged", bytes);
    EXPECT_EQ(Load("damaged", 1), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("damaged' because it is corrupted")));
    // Closing unused files doesn't clear the mark of a damaged one, so the next load fails as
    // well.
    manager.UnloadUnusedFiles();
    EXPECT_EQ(Load("damaged", 2), nullptr);
    manager.UnloadFile("damaged"); // only this makes it try a repaired file
    DataFolder::Write("damaged", good);
    EXPECT_NE(Load("damaged", 1), nullptr);
}

TEST_F(PersistentTest, ResourcesOfThePlayerAreHidden) {
    DataFolder folder;
    DataFolder::Write("resources", WriteAndDestroy({Make("shader"), GameObject::Create("without its transform")}));
    manager.SetPathRedirect("library/ulmar default resources", folder.path + "/resources");
    // The flags depend on the path that was asked for: through the redirected path objects get 15,
    // while the same file opened under its own name gives 0.
    EXPECT_EQ(Load("Library/ulmar default resources", 1)->GetHideFlags(), 15);
    EXPECT_EQ(Load<GameObject>("Library/ulmar default resources", 2)->GetHideFlags(), 15);
    EXPECT_EQ(Load("resources", 1)->GetHideFlags(), 0);
}

TEST_F(PersistentTest, SideFilesOpenWithTheirFile) {
    DataFolder folder;
    auto* stored = Make<Outsourced>("beach");
    stored->m_Bytes = {2, 0, 0, 0}; // read as the offset of four bytes in assets.res
    DataFolder::Write("assets", WriteAndDestroy({stored}));
    DataFolder::Write("assets.res", {'a', ' ', 's', 'a', 'n', 'd'});
    DataFolder::Write("assets.resS", {'s', 'e', 'a'});
    auto* beach = Load<Outsourced>("assets", 1);
    // The second pass checks data read after the files were closed, so reloading must reopen the
    // side files along with the main one.
    for (int i = 0; i < 2; ++i) {
        EXPECT_THAT(beach->m_Bytes, ElementsAre('s', 'a', 'n', 'd'));
        EXPECT_THAT(beach->m_StreamedPath, testing::EndsWith("/assets.resS"));
        manager.UnloadUnusedFiles();
        EXPECT_TRUE(manager.ReloadFromDisk(*beach));
    }
}

TEST_F(PersistentTest, DestroyedAssetsAreGone) {
    files->Add("assets", WriteAndDestroy({Make("a"), Make("b")}));
    PPtr<Item> a(files->IDOf("assets", 1)), b(files->IDOf("assets", 2));
    // Destroying an asset is final: neither its old ID nor its place in the file brings it back.
    DestroyObjectChecked(a);
    EXPECT_EQ(a.Deref(), nullptr);
    EXPECT_EQ(Load("assets", 1), nullptr); // nor under a new ID
    // Unloading only drops the object from memory. The old pointer finds nothing, but loading by
    // file and local ID works again.
    UnloadObjectByInstanceID(b->GetInstanceID());
    EXPECT_EQ(b.Deref(), nullptr);
    EXPECT_STREQ(Load("assets", 2)->GetName(), "b");
}

TEST_F(PersistentTest, FieldsCanBeReadAgain) {
    Item* stored = Make("a");
    stored->m_Numbers = {1, 2, 3};
    files->Add("assets", WriteAndDestroy({stored}));
    Item* item = Load("assets", 1);
    item->m_Numbers.clear();
    item->m_Log.clear();
    // Reloading overwrites the fields of the existing object and wakes it again, which is why the
    // cleared log has an entry afterwards.
    EXPECT_TRUE(manager.ReloadFromDisk(*item));
    EXPECT_THAT(item->m_Numbers, ElementsAre(1, 2, 3));
    EXPECT_EQ(item->m_Log, "awake1 ");
    // Both failures are reported, but with different texts: one object's file is gone and the
    // other never had one.
    manager.UnloadFile("assets");
    EXPECT_FALSE(manager.ReloadFromDisk(*item));
    EXPECT_FALSE(manager.ReloadFromDisk(*Make("run-time")));
    EXPECT_THAT(TakeReports(), ElementsAre("Trying to reload asset but can't find object on disk",
                                           "Trying to reload asset from disk that is not stored on disk"));
}

TEST_F(PersistentTest, AGameObjectLoadsWithItsWholeHierarchy) {
    GameObject *top = GameObject::Create("top"), *below = GameObject::Create("below");
    below->GetTransform()->SetParent(top->GetTransform(), SetParentMode::KeepLocalPose);
    Item* item = Make("item");
    top->AddComponent<Scripted>()->m_Item = item;
    auto objects = ObjectAccess::ObjectsOf(*top);
    std::vector<Object*> all(objects.begin(), objects.end());
    // The item goes last and so gets local ID 6, after the five objects of the hierarchy.
    all.push_back(item);
    files->Add("assets", WriteAndDestroy(all));
    // Loading the child's transform brings in its parent and the parent's components, while a
    // reference held in a script's field is left for later.
    Transform* transform = Load<Transform>("assets", 5); // the deepest one
    ASSERT_NE(transform, nullptr);
    EXPECT_STREQ(transform->GetParent()->GetName(), "top");
    EXPECT_TRUE(IsLoaded(files->IDOf("assets", 1)));
    EXPECT_TRUE(IsLoaded(files->IDOf("assets", 3)));
    EXPECT_FALSE(IsLoaded(files->IDOf("assets", 6))); // the item isn't part of the hierarchy
}

TEST_F(PersistentTest, ADamagedLinkDoesNotReachLoadedObjects) {
    GameObject *one = GameObject::Create("one"), *two = GameObject::Create("two");
    SerializedBytes bytes = WriteAndDestroy({one, one->GetTransform(), two, two->GetTransform()});
    // A reference is stored as a file ID of 0, meaning the same file, followed by the local ID 3
    // with its low byte first. The last match in the file is the link of two's transform.
    const uint8_t gameObjectOfLast[8] = {0, 0, 0, 0, 3};
    auto link = std::find_end(bytes.begin(), bytes.end(), std::begin(gameObjectOfLast), std::end(gameObjectOfLast));
    ASSERT_NE(link, bytes.end());
    link[4] = 1; // the first game object, which has a transform already
    files->Add("assets", bytes);
    one = Load<GameObject>("assets", 1);
    // The transform now claims an object that has one already, so it is rejected. Neither game
    // object may suffer: each still ends up with one component.
    EXPECT_EQ(Load<Transform>("assets", 4), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'assets' is damaged: 1 components belong to no game object")));
    EXPECT_EQ(one->GetComponents().size(), 1u);
    EXPECT_EQ(Load<GameObject>("assets", 3)->GetComponents().size(), 1u);
}

TEST_F(PersistentTest, ReadingOneObjectMayNeedOthers) {
    std::vector<Object*> chain;
    for (int i = 0; i < 100; ++i) {
        Needy* needy = Make<Needy>(std::to_string(i).c_str());
        // Each object needs the one before it while it is read, so loading one pulls in a chain.
        // The first checks that an object may need itself without endless recursion.
        needy->m_Needed = i ? static_cast<Needy*>(chain.back()) : needy; // the first needs itself
        chain.push_back(needy);
    }
    files->Add("assets", WriteAndDestroy(chain));
    // Local IDs start at 1 and names at 0, so the third object is named "2" and needs "1".
    Needy* third = Load<Needy>("assets", 3);
    EXPECT_EQ(third->m_NameOfNeeded, "1");
    EXPECT_EQ(third->m_Needed->m_NameOfNeeded, "0");
    EXPECT_EQ(third->m_Needed->m_Log, "awake1 ");
    EXPECT_EQ(third->m_Needed->m_Needed->m_NameOfNeeded, "0");
    // The object asked for is still returned when the chain below it is cut off at the limit.
    EXPECT_STREQ(Load<Needy>("assets", 100)->GetName(), "99"); // a limit protects the stack
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("32 others were needed")));
}

TEST_F(PersistentTest, ManagersAreFoundInTheMainFile) {
    files->Add("mainData", WriteAndDestroy({Make("a"), Make<Needy>("b")}));
    const auto objects = manager.ListObjects("mainData");
    ASSERT_EQ(objects.size(), 2u);
    // The listed ID is an instance ID, the second one handed out, and not the local ID 2.
    EXPECT_EQ(objects[1].id, 4);
    EXPECT_EQ(objects[1].classID, Needy::kClassID);
    // Reserving moves the numbering on to 10000, so the next object gets 10002.
    manager.ReserveInstanceIDRanges();
    EXPECT_EQ(files->IDOf("level0", 1), 10002);
    EXPECT_TRUE(manager.ListObjects("missing").empty());
}

TEST_F(PersistentTest, ReferencesAreWrittenRelativeToTheirFile) {
    FileObjectIDMap ids;
    // File ID 0 stands for the file itself, and references to other files count from 1 in the
    // order they are added.
    PersistentFile file(manager, ids, manager.FileIndexForPath("assets", true));
    const int other = manager.FileIndexForPath("other", true);
    const SerializedBytes bytes = WriteAndDestroy({Make("a")});
    const uint8_t* block = bytes.data();
    ASSERT_TRUE(file.OpenMemory("assets", &block, 0, bytes.size(), 0));
    auto write = [&](InstanceID id) {
        int32_t fileID, pathID;
        file.InstanceIDToFileAndPathID(id, fileID, pathID);
        return std::pair(fileID, pathID);
    };
    EXPECT_EQ(write(file.FileAndPathIDToInstanceID(0, 1)), std::pair(0, 1));
    const InstanceID id = ids.FileAndLocalToInstanceID({other, 5});
    EXPECT_EQ(file.FileAndPathIDToInstanceID(1, 5), 0); // the file has no external references yet
    // Writing the reference adds "other" to the file's list, which is why the lookup fails before
    // this line and succeeds after it. File ID 1 is entry 0 of the list.
    EXPECT_EQ(write(id), std::pair(1, 5));
    EXPECT_EQ(file.FileAndPathIDToInstanceID(1, 5), id);
    EXPECT_EQ(file.Get()->GetExternalReferences()[0].path, "other");
    // A negative ID has no place in a file and is written as no reference at all.
    EXPECT_EQ(write(-2), std::pair(0, 0));
}
