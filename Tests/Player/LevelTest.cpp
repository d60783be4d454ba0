#include "Runtime/Core/Files/Files.h"
#include "Runtime/Player/LevelLoading.h"
#include "Runtime/Player/PlayerAreas.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Settings/BuildSettings.h"
#include "ScriptApi/Object/ScriptableObject.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Player/Game.h"
#include "Tests/Player/Witness.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using Script::New;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;
using ScriptGameObject = UlmarEngine::GameObject;

static Script::Ref<Witness> Make(const char* name) {
    auto witness = New<ScriptGameObject>(name)->AddComponent<Witness>();
    witness->label = Script::String(name) + ":";
    return witness;
}

static void MakeFirst() {
    Make("a");
    const auto parent = Make("parent");
    Make("child")->transform()->SetParent(parent->transform());
}
static void MakeSecond() { Make("b"); }

TEST(Levels, ANewLevelTakesThePlaceOfTheOld) {
    PlayedGame game({MakeFirst, MakeSecond});
    EXPECT_EQ(GetLoadedLevelName(), "Scene0");
    UlmarEngine::Object::DontDestroyOnLoad(ScriptGameObject::Find("child")); // its parent stays with it
    game.Frame();
    Witness::Take();
    game.LoadLevel("sCENE1");
    EXPECT_EQ(UlmarEngine::Application::loadedLevelName(), "Scene1");
    EXPECT_EQ(Witness::Take(), "a:OnDestroy b:Awake parent:LevelWasLoaded1 child:LevelWasLoaded1 b:LevelWasLoaded1 "
                               "parent:FixedUpdate child:FixedUpdate b:FixedUpdate parent:Update child:Update b:Update "
                               "parent:LateUpdate child:LateUpdate b:LateUpdate");
    game.LoadLevel("Scene0"); // kept objects stay for good
    EXPECT_THAT(Witness::Take(), HasSubstr("b:OnDestroy a:Awake"));
    EXPECT_NE(ScriptGameObject::Find("/parent/child"), nullptr);
}

TEST(Levels, ScriptsMayFindKeptObjectsAndMakeDebrisWhenTheirLevelEnds) {
    struct Enemy : UlmarEngine::ScriptBehaviour {
        static void Describe(Script::Description<Enemy>& type) {
            type.Class<ScriptBehaviour>("Levels.Enemy");
            type.Method("OnDestroy", &Enemy::OnDestroy);
        }
        void OnDestroy() {
            Witness::Note(FindObjectOfType<Witness>() ? "found" : "lost");
            New<ScriptGameObject>("debris");
        }
    };
    PlayedGame game({[] {}, [] {}});
    UlmarEngine::Object::DontDestroyOnLoad(Make("manager"));
    New<ScriptGameObject>("enemy")->AddComponent<Enemy>();
    Witness::Take();
    game.LoadLevel("Scene1");
    EXPECT_THAT(Witness::Take(), StartsWith("found"));
    EXPECT_EQ(ScriptGameObject::Find("debris"), nullptr) << "it belonged to the old level";
}

TEST(Levels, ScriptsHearOfTheirLevelBeforeTheyStart) {
    struct Player : UlmarEngine::ScriptBehaviour {
        static void Describe(Script::Description<Player>& type) {
            type.Class<ScriptBehaviour>("Levels.Player");
            type.Method("OnLevelWasLoaded", &Player::OnLevelWasLoaded);
            type.Method("Start", &Player::Start);
        }
        void OnLevelWasLoaded() { Witness::Note("LevelWasLoaded"); }
        void Start() { Witness::Note("Start"); }
    };
    GetPlayerAreas().push_back(Script::RegisterTypes<Player>);
    PlayedGame game({[] {}, [] { New<ScriptGameObject>("player")->AddComponent<Player>(); }});
    Witness::Take();
    game.LoadLevel("Scene1");
    EXPECT_EQ(Witness::Take(), "LevelWasLoaded Start");
    GetPlayerAreas().pop_back();
}

TEST(Levels, AssetsOfDestroyedScriptsAreUnloaded) {
    struct Keeper : UlmarEngine::ScriptBehaviour {
        static void Describe(Script::Description<Keeper>& type) { type.Class<ScriptBehaviour>("Levels.Keeper"); }
        Script::Ref<UlmarEngine::Object> asset;
    };
    struct Notes : UlmarEngine::ScriptableObject {
        static void Describe(Script::Description<Notes>& type) { type.Class<ScriptableObject>("Levels.Notes"); }
    };
    PlayedGame game({[] {}, [] {}});
    auto keeper = New<ScriptGameObject>("keeper")->AddComponent<Keeper>();
    keeper->asset = UlmarEngine::ScriptableObject::CreateInstance<Notes>();
    const InstanceID notes = keeper->asset->GetInstanceID();
    game.LoadLevel("Scene1");
    EXPECT_EQ(InstanceIDMap::Find(notes), nullptr);
}

TEST(Levels, OnlyLevelsOfTheBuildCanBeLoaded) {
    PlayedGame game({MakeFirst, MakeSecond});
    LevelPaths paths;
    EXPECT_TRUE(ResolveLevelPaths("", 1, paths));
    EXPECT_EQ(paths.level, "level0");
    EXPECT_EQ(paths.assets, "sharedassets1.assets");
    EXPECT_FALSE(ResolveLevelPaths("Cave", 5, paths));
    EXPECT_FALSE(ResolveLevelPaths("Cave", -1, paths));
    EXPECT_THAT(TakeReports(),
                ElementsAre(HasSubstr("Level 'Cave' (5) couldn't be loaded"), HasSubstr("Level 'Cave' (-1)")));
    GetBuildSettings().levels.push_back("Lost");
    EXPECT_FALSE(ResolveLevelPaths("Lost", -1, paths));
    EXPECT_THAT(TakeReports(),
                ElementsAre(HasSubstr("Level 'Lost' (2)"), "The file 'level1' of the level 'Lost' is missing."));
    GetBuildSettings().levels.clear();
    GetBuildSettings().AwakeAfterLoad(kAwakeFieldsWritten);
    EXPECT_EQ(GetBuildSettings().GetLevelPathName(0), "mainData");
    EXPECT_EQ(GetBuildSettings().GetLevelName(0), "");
}

TEST(Levels, DownloadedLevelsCanBeLoaded) {
    PlayedGame game({MakeFirst, MakeSecond});
    std::string bytes;
    ASSERT_TRUE(ReadTextFile(bytes, "level0"));
    std::vector<const uint8_t*> blocks;
    for (size_t at = 0; at < bytes.size(); at += SerializedFile::kMemoryBlockSize)
        blocks.push_back(reinterpret_cast<const uint8_t*>(&bytes[at]));
    ASSERT_TRUE(GetPersistentManager().LoadFileFromMemory("BuildPlayer-Cave", blocks.data(), 0, bytes.size()));
    Witness::Take();
    game.LoadLevel("Cave");
    EXPECT_EQ(GetLoadedLevelName(), "Cave");
    EXPECT_THAT(Witness::Take(), HasSubstr("b:LevelWasLoaded-1"));
    GetPersistentManager().SetPathRedirect("BuildPlayer-Hut", MakeAbsolutePath("level0")); // kept on disk
    game.LoadLevel("Hut");
    EXPECT_EQ(GetLoadedLevelName(), "Hut");
}
