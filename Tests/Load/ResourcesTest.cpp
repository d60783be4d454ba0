/*
 * Checks how scripts find assets by name and how assets bring others into memory with them. Two of
 * the tests build a ResourceManager, write it to "mainData" with its assets in "resources.assets",
 * destroy the originals and load the global managers again, so lookups go through stored files
 * rather than the objects just made. The third works on the built-in resource table and a file it
 * registers itself. Its steps depend on each other: the table is first empty, then filled, and
 * finally backed by a file.
 */
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Bindings/Loading/BindLoading.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/Scripting/ScriptAsset.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Serialize/Load/ResourceManager.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/TextAssets/TextAsset.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Resources/ResourceRequest.h"
#include "ScriptApi/Resources/TextAsset.h"
#include "Tests/Load/World.h"

using UlmarEngine::Resources;

namespace {
struct ResourcesTest : LoadTest {
    ResourcesTest() : LoadTest({RegisterTextAssets, RegisterScripting, BindCore, BindLoading}) {}

    // Store destroys the manager and the assets, so the caller's pointers are dangling after this
    // call. Tests reach the loaded copies through GetResourceManager, a path, or a file and local
    // ID.
    void StartWith(ResourceManager& manager, const std::vector<Object*>& assets) {
        Store({{"resources.assets", assets}, {"mainData", {&manager}}});
        ASSERT_EQ(PlayerLoadGlobalManagers("mainData"), "");
    }
};
} // namespace

TEST_F(ResourcesTest, ScriptsFindAssetsByPathAndType) {
    auto* text = Make<TextAsset>("notes");
    // The length 7 is given because the text has a zero byte inside, where a plain literal would
    // end. Below, text() stops at that byte and gives "one", while bytes() keeps all 7.
    text->SetScript(std::string_view("one\0two", 7));
    GameObject* prefab = GameObject::Create("lamp");
    auto* manager = CreateObject<ResourceManager>();
    manager->AddAsset("Props/Notes", *text);
    manager->AddAsset("props/notes", *prefab); // the same name, but another type
    StartWith(*manager, {text, prefab, prefab->GetTransform()});

    const auto notes = Resources::Load<UlmarEngine::TextAsset>("props/NOTES");
    ASSERT_TRUE(notes);
    EXPECT_EQ(notes->text(), "one");
    EXPECT_EQ(notes->bytes().size(), 7u);
    EXPECT_EQ(notes->ToString(), "one");
    // Without a type, the result is the text asset, which was added first under this name.
    EXPECT_EQ(Resources::Load("props/notes"), notes);
    EXPECT_EQ(Resources::Load<UlmarEngine::GameObject>("props/notes")->name(), "lamp");
    // A component type is looked up on the game object stored under the name. The lamp has a
    // Transform but no ScriptBehaviour, so the next lookup finds nothing.
    EXPECT_EQ(Resources::Load<UlmarEngine::Transform>("props/notes")->name(), "lamp");
    EXPECT_FALSE(Resources::Load<UlmarEngine::ScriptBehaviour>("props/notes"));
    // Part of a path is not a match.
    EXPECT_FALSE(Resources::Load("props"));
    EXPECT_THROW(Resources::Load("props/notes", nullptr), UlmarEngine::NullReferenceException);
    const auto request =
        Script::New<UlmarEngine::ResourceRequest>(nullptr, "props/notes", &Script::TypeOf<UlmarEngine::TextAsset>());
    EXPECT_EQ(request->asset(), notes);
}

TEST_F(ResourcesTest, WhatAnAssetNeedsLoadsWithIt) {
    Item *first = Make("first"), *second = Make("second"), *third = Make("third"), *other = Make("other");
    auto* manager = CreateObject<ResourceManager>();
    // Local IDs follow the order passed to StartWith: first is 1, second 2, third 3 and other 4.
    // Loading 1 needs 2, which needs 3 and 1 again, so the walk must end although it returns to
    // its start. Nothing refers to 4, so it stays unloaded.
    manager->AddDependencies(*second, {third, first}); // a cycle
    manager->AddDependencies(*first, {second});
    StartWith(*manager, {first, second, third, other});

    GetResourceManager()->LoadDependencies(files->IDOf("resources.assets", 1));
    for (int32_t localID : {1, 2, 3}) EXPECT_TRUE(FindLoaded("resources.assets", localID)) << localID;
    EXPECT_FALSE(FindLoaded("resources.assets", 4));
    UnloadUnusedAssets(); // ResourceManager alone keeps no assets loaded
    EXPECT_FALSE(FindLoaded("resources.assets", 1));
    EXPECT_NE(GetResourceManager(), nullptr);
}

TEST_F(ResourcesTest, TheEngineHasResourcesOfItsOwn) {
    using UlmarEngine::TextAsset;
    const auto& textType = Script::TypeOf<TextAsset>();
    EXPECT_THROW(Resources::GetBuiltinResource<TextAsset>(""), UlmarEngine::ArgumentException);
    EXPECT_FALSE(Resources::GetBuiltinResource(&textType, "Terrain")); // the table is still empty
    GetBuiltinResourceTable().FillDefaultResources();
    EXPECT_EQ(files->IDOf("library/ULMAR default resources", 17), 2);  // the first ID, given without opening a file
    EXPECT_FALSE(Resources::GetBuiltinResource(&textType, "Terrain")); // it is of another class
    EXPECT_THAT(TakeReports(), IsEmpty());
    // The entry matches by class and name, but no file backs it yet, so this lookup reports an
    // error. The wrong class above gives null without a report.
    EXPECT_EQ(GetBuiltinResourceTable().GetResource(115, "Terrain"), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre("The resource Terrain could not be loaded from the resource file!"));

    Object* script = CreateObjectAsleep(115);
    static_cast<ScriptAsset*>(script)->SetScriptClass(textType);
    SerializedBytes bytes = WriteSerializedFile({&script, 1});
    int32_t localID;
    // The writer numbers the single object 1, while the table looks for Terrain under 12000.
    // Overwriting the ID in place keeps the file's size and its other offsets, and the check for 1
    // proves that the place is right before anything is changed.
    constexpr size_t kPlaceOfFirstID = 44;
    memcpy(&localID, &bytes[kPlaceOfFirstID], sizeof localID);
    ASSERT_EQ(localID, 1);
    localID = 12000;
    memcpy(&bytes[kPlaceOfFirstID], &localID, sizeof localID);
    ASSERT_EQ(GetManagerInSlot(ManagerSlot::ScriptingManager), nullptr); // graphics start without one
    ASSERT_TRUE(files->Add("Library/ulmar default resources", bytes));
    // The same call failed before the file was added, so a failure must not be remembered.
    Object* terrain = GetBuiltinResourceTable().GetResource(115, "Terrain");
    ASSERT_NE(terrain, nullptr);
    EXPECT_EQ(terrain->GetInstanceID(), files->IDOf("Library/ulmar default resources", 12000));
}
