/*
 * Builds small asset bundles in memory, loads them back and checks which objects, open files and
 * reports remain. The usual path is a list of objects, WriteSerializedFile, WriteWebContainer, a
 * LoadedContainer, and then a bundle made from that download, which is used through the native
 * functions or through its script half. An object's place in the list, counted from 1, is its ID
 * in the file, so the order of a list matters wherever FindLoaded or IDOf is called. Originals
 * that could be mistaken for loaded copies are deleted before loading starts.
 */
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Bindings/Loading/BindLoading.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Serialize/Load/AssetBundleCompatibility.h"
#include "Runtime/Serialize/Load/AssetBundleCreateOperation.h"
#include "Runtime/Serialize/Load/LoadingCallbacks.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/TextAssets/TextAsset.h"
#include "Runtime/Transfer/Transfer.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/ScriptableObject.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Resources/AssetBundleCreateRequest.h"
#include "ScriptApi/Resources/AssetBundleRequest.h"
#include "ScriptApi/Resources/TextAsset.h"
#include "Tests/Load/World.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/WebContainer/LoadedContainer.h"
#include <fstream>

namespace {
// A script component with one stored value. A lamp that was really read or copied shows the value
// that was written, while a fresh one shows 0.
struct Lamp : UlmarEngine::ScriptBehaviour {
    static void Describe(Script::Description<Lamp>& type) {
        type.Class<ScriptBehaviour>("Game.Lamp");
        type.Field("brightness", &Lamp::brightness);
    }
    float brightness = 0;
};

// A link of a chain of script assets, in which the next chapter is reached through a stored
// reference.
struct Chapter : UlmarEngine::ScriptableObject {
    static void Describe(Script::Description<Chapter>& type) {
        type.Class<ScriptableObject>("Game.Chapter");
        type.Field("next", &Chapter::next);
    }
    Script::Ref<Chapter> next;
};

/// Instantiates its lamp when it is destroyed.
struct Will : UlmarEngine::ScriptableObject {
    static void Describe(Script::Description<Will>& type) {
        type.Class<ScriptableObject>("Game.Will");
        type.Field("lamp", &Will::lamp);
        type.Method("OnDisable", &Will::OnDisable);
    }
    // Runs while the will is being destroyed, so the lamp it copies must not have been destroyed
    // before it. The check for null lets a will go without leaving a copy behind.
    void OnDisable() {
        if (lamp) Instantiate(lamp);
    }
    Script::Ref<Lamp> lamp;
};

/// Unloads its own bundle when it is destroyed, as a script might.
struct LastOne : NamedObject {
    ENGINE_CLASS(LastOne, NamedObject, 1023)
public:
    // Unloads the bundle again from inside the unloading that destroys this object. Bundles with
    // an empty file list are left alone. Passing true asks for the loaded objects to be destroyed
    // as well, this one among them.
    void ReleaseMainThreadResources() override {
        for (AssetBundle* bundle : FindObjectsOfClass<AssetBundle>())
            if (!bundle->GetFiles().empty()) UnloadAssetBundle(*bundle, true);
    }
};
// Hands over to the base class alone, as there is no data of its own to store.
template <class Kind> void LastOne::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(LastOne)

/// Tries to unload its own bundle while it is still being read.
struct Leaver : UlmarEngine::ScriptBehaviour {
    static void Describe(Script::Description<Leaver>& type) { type.Class<ScriptBehaviour>("Game.Leaver"); }
    // The constructor runs when the component is read from the file, which is in the middle of
    // loading. With no bundle set it does nothing, so the original can be made for writing.
    Leaver() {
        if (s_Bundle) UnloadAssetBundle(*s_Bundle, true);
    }
    // Static because the constructor gets no arguments. It must be null except while the test
    // wants the attempt to happen.
    static inline ::AssetBundle* s_Bundle = nullptr;
};

struct AssetBundleTest : LoadTest {
    AssetBundleTest()
        : LoadTest({RegisterTextAssets, RegisterScripting, BindCore, BindLoading, ClassRegistry::AddClass<LastOne>}) {
        Script::RegisterTypes<Lamp, Will, Leaver>();
        PlayerLoadGlobalManagers("");
    }

    /// A file of a bundle with a text and a lamp, both called "thing", and an item that comes with them.
    std::string WriteBundle(const std::function<void(AssetBundle&)>& change = {}) {
        auto* text = Make<TextAsset>("text");
        text->SetScript("content");
        GameObject* lamp = GameObject::Create("lamp");
        Item* item = Make("item");
        auto* bundle = CreateObject<AssetBundle>();
        // The asset infos below select ranges of this table by first index and count: index 0 is
        // the text, index 1 the item.
        bundle->m_PreloadTable = {text, item};
        // An empty range, so loading the text this way brings nothing else along. The container
        // takes the same name twice, and the requested type decides between the entries.
        bundle->m_Container.emplace("thing", AssetBundle::AssetInfo{0, 0, text});
        // One entry from index 1, which is the item. Loading the lamp therefore loads the item
        // too.
        bundle->m_Container.emplace("thing", AssetBundle::AssetInfo{1, 1, lamp});
        bundle->m_MainAsset = {0, 1, text};
        // Called after the defaults are set and before anything is written, so a test can override
        // any of them.
        if (change) change(*bundle);
        // The order gives the IDs: bundle 1, text 2, lamp 3, its transform 4, item 5.
        const std::vector<Object*> objects = {bundle, text, lamp, lamp->GetTransform(), item};
        const SerializedBytes bytes = WriteSerializedFile(objects);
        // Without the originals, whatever a test finds later must come from the loaded file.
        for (Object* object : objects) DeleteObjectUnlocked(*object);
        FreeDestroyedObjects();
        return {bytes.begin(), bytes.end()};
    }
    static bool IsOpen(const char* path) { return GetPersistentManager().IsFileOpen(path); }
};

UlmarEngine::Ref<UlmarEngine::AssetBundle> ScriptHalfOf(AssetBundle* bundle) {
    return Wrap<UlmarEngine::AssetBundle>(bundle);
}
} // namespace

TEST_F(AssetBundleTest, ADownloadBecomesABundle) {
    using namespace UlmarEngine;
    LoadedContainer download;
    // A download without content gives null and no report. The list of reports checked further
    // down would otherwise have a second entry.
    EXPECT_EQ(GetAssetBundleFromDownload(download.loader, "url"), nullptr);
    const std::string container = WriteWebContainer({{"CAB-1", WriteBundle()}});
    download.Load(container);
    ::AssetBundle* native = GetAssetBundleFromDownload(download.loader, "url");
    ASSERT_NE(native, nullptr);
    // Asking the same download again returns the bundle it already made instead of trying to open
    // its files twice.
    EXPECT_EQ(GetAssetBundleFromDownload(download.loader, "url"), native);

    const Ref<UlmarEngine::AssetBundle> bundle = ScriptHalfOf(native);
    // The bundle stores the name as "thing", so this also shows that case doesn't matter in a
    // lookup.
    const Ref<UlmarEngine::Object> text = bundle->Load("THING", &TypeOf<UlmarEngine::TextAsset>());
    EXPECT_EQ(text.As<UlmarEngine::TextAsset>()->text(), "content");
    EXPECT_EQ(bundle->mainAsset(), text);
    // Neither the text's empty range nor the main asset's range, one entry from index 0, reaches
    // the item at index 1.
    EXPECT_FALSE(FindLoaded("CAB-1", 5));
    EXPECT_EQ(bundle->Load("thing", &TypeOf<UlmarEngine::GameObject>())->name(), "lamp");
    EXPECT_TRUE(FindLoaded("CAB-1", 5)); // the lamp's preload range lists it
    // The entry is a game object, but a component type may be asked for as well and is then looked
    // up on it. The next line fails because this object is merely called "lamp" and has no Lamp
    // component.
    EXPECT_TRUE(bundle->Load("thing", &TypeOf<UlmarEngine::Transform>()).As<UlmarEngine::Transform>());
    EXPECT_FALSE(bundle->Load("thing", &TypeOf<Lamp>()));
    EXPECT_FALSE(bundle->Load("other", &TypeOf<UlmarEngine::Object>()));
    EXPECT_THROW(bundle->Load("thing", nullptr), NullReferenceException);

    LoadedContainer again;
    again.Load(container);
    // Both containers hold a file called CAB-1, and the first one is still open. The refusal
    // doesn't spoil this download: the same call succeeds once the first bundle is unloaded.
    EXPECT_EQ(GetAssetBundleFromDownload(again.loader, "url2"), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre("The asset bundle 'url2' can't be loaded because another asset bundle with "
                                           "the same files are already loaded"));

    // Made without a native operation, the request has just the bundle, the name and the type to
    // find its asset with. That is why asset() works now and throws after the bundle is gone.
    const auto request = New<AssetBundleRequest>(nullptr, bundle, "thing", &TypeOf<UlmarEngine::TextAsset>());
    EXPECT_EQ(request->asset(), text);
    // With false, the bundle object goes and its file is closed, but what was loaded from it stays
    // usable.
    bundle->Unload(false);
    EXPECT_FALSE(bundle);
    EXPECT_THROW(request->asset(), NullReferenceException);
    EXPECT_EQ(text.As<UlmarEngine::TextAsset>()->text(), "content");
    EXPECT_FALSE(IsOpen("CAB-1"));

    const Ref<UlmarEngine::AssetBundle> second = ScriptHalfOf(GetAssetBundleFromDownload(again.loader, "url2"));
    const Ref<UlmarEngine::Object> newText = second->mainAsset();
    // The file is read afresh, and the text that outlived the first bundle isn't taken for the new
    // one. Unloading the second bundle with true therefore destroys newText and spares text.
    EXPECT_NE(newText, text);
    second->Unload(true);
    EXPECT_FALSE(newText);
    EXPECT_TRUE(text);
}

TEST_F(AssetBundleTest, WhatLoadedScriptsReferToOutlivesTheBundle) {
    auto* table = CreateObject<AssetBundle>();
    std::vector<Object*> objects = {table};
    Script::Ref<Chapter> first;
    for (const char* name : {"three", "two", "one"}) {
        auto chapter = UlmarEngine::ScriptableObject::CreateInstance<Chapter>();
        chapter->SetName(name);
        // Puts each chapter in front of the chain: "three" gets no successor, "two" gets "three"
        // and "one" gets "two". At the end first is "one".
        chapter->next = std::exchange(first, chapter);
        objects.push_back(Unwrap<Object>(chapter));
    }
    // Must come before the script asset is added, while the last object is still "one".
    table->m_MainAsset = {0, 0, objects.back()}; // nothing is preloaded
    objects.push_back(FindScriptAssetOfClass(Script::TypeOf<Chapter>()));
    const SerializedBytes bytes = WriteSerializedFile(objects);
    DeleteObjectUnlocked(*table);

    LoadedContainer download;
    download.Load(WriteWebContainer({{"CAB-1", std::string(bytes.begin(), bytes.end())}}));
    const auto bundle = ScriptHalfOf(GetAssetBundleFromDownload(download.loader, "url"));
    // Replaces the reference to the original "one" with the loaded one, so the checks below follow
    // the loaded chain.
    first = bundle->mainAsset().As<Chapter>();
    // Closes the file, so chapters not loaded by now couldn't be read any more. With no preload
    // range, the references alone must have brought in "two" and "three".
    bundle->Unload(false);
    ASSERT_TRUE(first->next && first->next->next);
    EXPECT_EQ(first->next->next->name(), "three");
}

TEST_F(AssetBundleTest, OnDisableMayUseObjectsThatAreUnloadedToo) {
    using UlmarEngine::GameObject;
    auto* table = CreateObject<AssetBundle>();
    std::vector<Object*> objects = {table};
    auto will = UlmarEngine::ScriptableObject::CreateInstance<Will>();
    will->lamp = Script::New<GameObject>("lamp")->AddComponent<Lamp>();
    will->lamp->brightness = 3;
    for (const Script::Type* type : {&Script::TypeOf<Lamp>(), &Script::TypeOf<Will>()})
        objects.push_back(FindScriptAssetOfClass(*type));
    // The component can't be stored without its game object, so the object and its components are
    // all added.
    for (Object* object : ObjectAccess::ObjectsOf(*Unwrap<::GameObject>(will->lamp->gameObject())))
        objects.push_back(object);
    objects.push_back(Unwrap<Object>(will));
    // The will was added last, which makes it the main asset.
    table->m_MainAsset = {0, 0, objects.back()};
    const SerializedBytes bytes = WriteSerializedFile(objects);
    // Otherwise deleting the original will would run OnDisable and leave a "lamp(Clone)" that the
    // loop below could mistake for its own.
    will->lamp = nullptr;
    for (Object* object : objects) DeleteObjectUnlocked(*object);
    FreeDestroyedObjects();
    LoadedContainer download;
    download.Load(WriteWebContainer({{"CAB-1", std::string(bytes.begin(), bytes.end())}}));
    const auto bundle = ScriptHalfOf(GetAssetBundleFromDownload(download.loader, "url"));

    // The order matters: unloading unused assets leaves the bundle there to load the will again
    // for the second round, while Unload(true) ends it.
    const std::function<void()> ends[] = {UnloadUnusedAssets, [&] { bundle->Unload(true); }};
    for (const auto& end : ends) {
        // The will is held by a temporary reference only, so nothing in the test keeps it in use
        // when the unused assets are unloaded.
        ASSERT_TRUE(bundle->mainAsset().As<Will>()->lamp);
        end();
        const auto copy = GameObject::Find("lamp(Clone)");
        ASSERT_TRUE(copy && copy->GetComponent<Lamp>());
        // The value 3 comes from the file. It shows that the lamp still had its data when
        // OnDisable copied it.
        EXPECT_EQ(copy->GetComponent<Lamp>()->brightness, 3);
        // Clears the way for the next round, which looks for a clone by the same name.
        UlmarEngine::Object::DestroyImmediate(copy);
    }
}

TEST_F(AssetBundleTest, ComponentsAddedToAPrefabAreUnloadedWithIt) {
    LoadedContainer download;
    download.Load(WriteWebContainer({{"CAB-1", WriteBundle()}}));
    const auto bundle = ScriptHalfOf(GetAssetBundleFromDownload(download.loader, "url"));
    const Script::Ref<UlmarEngine::GameObject> prefab(
        bundle->Load("thing", &Script::TypeOf<UlmarEngine::GameObject>()));
    // This component isn't in the bundle's file, so unloading has to reach it through the game
    // object it was added to.
    const Script::Ref<Lamp> added = prefab->AddComponent<Lamp>();
    ASSERT_TRUE(added);
    bundle->Unload(true);
    EXPECT_FALSE(added);
}

TEST_F(AssetBundleTest, ScriptsOfTheSceneOutliveTheBundleThatNamedTheirClass) {
    using namespace UlmarEngine;
    New<UlmarEngine::GameObject>("first")->AddComponent<Lamp>();
    std::vector<::Object*> objects = {CreateObject<::AssetBundle>(), FindScriptAssetOfClass(TypeOf<Lamp>())};
    const SerializedBytes bytes = WriteSerializedFile(objects);
    // Deletes the script asset in memory too, so that the one in the bundle can take its place for
    // the class.
    for (::Object* object : objects) DeleteObjectUnlocked(*object);
    LoadedContainer download;
    download.Load(WriteWebContainer({{"CAB-1", std::string(bytes.begin(), bytes.end())}}));
    const auto bundle = ScriptHalfOf(GetAssetBundleFromDownload(download.loader, "url"));
    // ID 2 is the script asset. Loading it before the next lamp is made lets that lamp depend on
    // an asset of the bundle.
    PPtrToObject(files->IDOf("CAB-1", 2));
    const Ref<Lamp> lamp = New<UlmarEngine::GameObject>("lamp")->AddComponent<Lamp>();
    bundle->Unload(true);
    // Copying needs the lamp's script, so it fails if unloading the bundle took the script away
    // from a component that isn't part of the bundle.
    EXPECT_TRUE(UlmarEngine::Object::Instantiate(lamp)) << "the copy has no script";
}

TEST_F(AssetBundleTest, ABundleStaysWhileOneOfItsObjectsIsRead) {
    using namespace UlmarEngine;
    const Ref<UlmarEngine::GameObject> made = New<UlmarEngine::GameObject>("leaver");
    made->AddComponent<Leaver>();
    std::vector<::Object*> objects = {CreateObject<::AssetBundle>(), FindScriptAssetOfClass(TypeOf<Leaver>())};
    for (::Object* object : ObjectAccess::ObjectsOf(*Unwrap<::GameObject>(made))) objects.push_back(object);
    const SerializedBytes bytes = WriteSerializedFile(objects);
    files->Add("CAB", bytes);
    // Set after the original component was made and before the stored one is read, so that the
    // second constructor call alone finds a bundle.
    Leaver::s_Bundle = CreateAssetBundleForFiles("url", {"CAB"}, nullptr, false);
    // ID 3 is the first object after the bundle and the script asset. The attempt to unload is
    // refused with a report, and the object still loads.
    EXPECT_NE(PPtrToObject(files->IDOf("CAB", 3)), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("can't be unloaded while an object is loaded")));
    EXPECT_TRUE(IsOpen("CAB"));
    // Clears the pointer before the bundle goes, so no later Leaver can use it. Nothing is being
    // read now, and the same call succeeds.
    UnloadAssetBundle(*std::exchange(Leaver::s_Bundle, nullptr), true);
    EXPECT_FALSE(IsOpen("CAB"));
}

TEST_F(AssetBundleTest, IsRecognisedByItsFileNames) {
    const std::string file = WriteBundle();
    const struct {
        std::vector<WebContainerFile> files;
        // The position counts as well as the name: "BuildPlayer-One" is accepted in second place,
        // "CAB" after another file is not. A container without files is refused too.
        bool isBundle;
    } kCases[] = {{{{"CAB", file}}, true},
                  {{{"CustomAssetBundle-1", file}}, true},
                  {{{"BuildPlayer-One", file}}, true},
                  {{{"other", file}, {"BuildPlayer-One", file}}, true},
                  {{{"other", file}}, false},
                  {{{"other", file}, {"CAB", file}}, false},
                  {{}, false}};
    for (auto& [files, isBundle] : kCases) {
        LoadedContainer download;
        download.Load(WriteWebContainer(files));
        AssetBundle* bundle = ExtractAssetBundle(download.loader, "url", true);
        EXPECT_EQ(bundle != nullptr, isBundle);
        if (bundle)
            UnloadAssetBundle(*bundle, true);
        else
            EXPECT_THAT(TakeReports(), ElementsAre("The ulmar3d file is not a valid asset bundle."));
    }
}

TEST_F(AssetBundleTest, IncompatibleBundlesAreRefused) {
    // Gives Item the hash 7 and other classes 0. The first case lists class 1 with hash 5 and
    // still loads, so a runtime hash of 0 isn't held against a bundle.
    gLoadingCallbacks.getRuntimeClassHash = [](ClassID id) { return uint32_t(id == Item::kClassID ? 7 : 0); };
    const uint32_t lampHash = GetScriptLayoutHash(Script::TypeOf<Lamp>());
    const struct {
        std::function<void(AssetBundle&)> change;
        std::vector<std::string> reports;
    } kCases[] = {
        {[&](AssetBundle& bundle) {
             // The first script has the right hash. The second one isn't known here and doesn't
             // stop the bundle from loading.
             bundle.m_ScriptCompatibility = {{"Lamp", "Game", "Game", lampHash}, {"Unknown", "", "Game", 1}};
             bundle.m_ClassCompatibility = {{Item::kClassID, 7}, {1, 5}};
         },
         {}},
        {[&](AssetBundle& bundle) {
             // Both the script and the class are wrong, yet the expected reports speak of scripts
             // alone: a script mismatch ends the check before the classes are compared.
             bundle.m_ScriptCompatibility = {{"Lamp", "Game", "Game", lampHash + 1}};
             bundle.m_ClassCompatibility = {{Item::kClassID, 8}};
         },
         {"the Lamp script serialization hash does not match", "not compatible with the currently loaded ones"}},
        {[](AssetBundle& bundle) {
             bundle.m_ClassCompatibility = {{Item::kClassID, 8}};
         },
         {"the Item class serialization hash does not match. Supported: 00000007, loading: 00000008",
          "incompatible version"}},
        {[](AssetBundle& bundle) { bundle.m_RuntimeCompatibility = 0; }, {"newer version of the Ulmar runtime"}},
    };
    for (auto& [change, reports] : kCases) {
        LoadedContainer download;
        download.Load(WriteWebContainer({{"CAB", WriteBundle(change)}}));
        // The same download is used twice. With the check off each bundle loads without a report,
        // whatever its hashes say; for that, the refused attempt before it must have closed the
        // file.
        for (bool check : {true, false}) {
            AssetBundle* bundle = ExtractAssetBundle(download.loader, "url", check);
            EXPECT_EQ(bundle != nullptr, !check || reports.empty());
            if (bundle) UnloadAssetBundle(*bundle, true);
            const std::vector<std::string> said = TakeReports();
            // Stops the test on a wrong count, because the loop below uses the same index for both
            // lists.
            ASSERT_EQ(said.size(), check ? reports.size() : 0);
            for (size_t i = 0; i < said.size(); ++i) EXPECT_THAT(said[i], HasSubstr(reports[i]));
            EXPECT_FALSE(IsOpen("CAB"));
        }
    }
}

TEST_F(AssetBundleTest, AFailureLeavesNothingOpen) {
    Object* item = Make("item");
    const SerializedBytes bytes = WriteSerializedFile({&item, 1});
    // The damaged copy lacks the last byte.
    const std::string noBundle(bytes.begin(), bytes.end()), damaged = noBundle.substr(0, noBundle.size() - 1);
    // A readable file without a bundle object and a file that can't be read give different
    // reports. In the second case CAB-1 is intact, and must be closed again when CAB-2 fails.
    const struct {
        std::vector<WebContainerFile> files;
        const char* report;
    } kCases[] = {{{{"CAB-1", noBundle}}, "'url' could not be loaded because it is not compatible with this newer"},
                  {{{"CAB-1", noBundle}, {"CAB-2", damaged}}, "'url' can't be loaded because it was not built with"}};
    for (auto& [files, report] : kCases) {
        LoadedContainer download;
        download.Load(WriteWebContainer(files));
        EXPECT_EQ(ExtractAssetBundle(download.loader, "url", true), nullptr);
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr(report)));
        EXPECT_FALSE(IsOpen("CAB-1"));
        EXPECT_THAT(FindObjectsOfClass<AssetBundle>(), IsEmpty());
    }
}

TEST_F(AssetBundleTest, UnloadingMayBeRepeatedByAnObjectThatItDestroys) {
    Object* last = Make<LastOne>("last");
    const SerializedBytes bytes = WriteSerializedFile({&last, 1});
    // Destroying the original also runs its unloading code, so this has to happen before the
    // bundle is loaded.
    DeleteObjectUnlocked(*last);
    LoadedContainer download;
    download.Load(WriteWebContainer(
        {{"CAB-1", WriteBundle()}, {"CAB-2", {bytes.begin(), bytes.end()}}, {"CAB-3", {bytes.begin(), bytes.end()}}}));
    AssetBundle* bundle = ExtractAssetBundle(download.loader, "url", true);
    // Each file holds a single object, with ID 1. Both must be loaded, so that one is still left
    // when the other starts the second unloading.
    ASSERT_TRUE(PPtrToObject(files->IDOf("CAB-2", 1)) && PPtrToObject(files->IDOf("CAB-3", 1)));
    // Destroying one of the two unloads the same bundle again before this call has ended. The last
    // file must still be closed and neither object may remain.
    UnloadAssetBundle(*bundle, true);
    EXPECT_THAT(FindObjectsOfClass(LastOne::kClassID), IsEmpty());
    EXPECT_FALSE(IsOpen("CAB-3"));
}

TEST_F(AssetBundleTest, ABundleCanStayOnDisk) {
    const TemporaryFolder folder;
    // The stream is a temporary, so the file is written and closed at the end of this statement.
    // The value 0 makes the bundle fail the check that make(true) leaves on.
    std::ofstream(folder / "CAB-1", std::ios::binary)
        << WriteBundle([](AssetBundle& bundle) { bundle.m_RuntimeCompatibility = 0; });
    auto make = [&](bool check) {
        auto* operation = new AssetBundleCreateOperation(folder.path, {"CAB-1"}, "url");
        GetPreloadManager().AddOperation(*operation);
        const auto request =
            Script::New<UlmarEngine::AssetBundleCreateRequest>(static_cast<AsyncOperation*>(operation));
        if (!check) request->DisableCompatibilityChecks();
        // Waits for the loading and then runs one frame before the request is asked for its
        // bundle.
        GetPreloadManager().WaitForAllOperations();
        GetPreloadManager().UpdateEveryFrame();
        return request->assetBundle();
    };
    EXPECT_FALSE(make(true));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("newer version")));
    const auto bundle = make(false);
    ASSERT_TRUE(bundle);
    UnloadUnusedAssets(); // closes files on disk
    EXPECT_FALSE(IsOpen("CAB-1"));
    // The bundle still owns its file name although the file is closed, so loading it a second time
    // is refused.
    EXPECT_FALSE(make(false));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("already loaded")));
    // The main asset is first asked for after the file was closed, so the bundle has to be able to
    // open it again.
    EXPECT_TRUE(bundle->mainAsset());
    bundle->Unload(true);
    EXPECT_TRUE(make(false));
}
