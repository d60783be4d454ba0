#include "Packer/Shaders/PackShader.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Sprite.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Resources/Resources.h"
#include "ScriptApi/Resources/TextAsset.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TemporaryFolder.h"
#include <filesystem>
#include <gmock/gmock.h>
#include <sys/stat.h>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

namespace {
struct Reader : ScriptBehaviour {
    static void Describe(Description<Reader>& type) {
        type.Class<ScriptBehaviour>("Reader");
        type.Field("book", &Reader::book);
    }
    Ref<TextAsset> book;
};
constexpr PackedGame::Options kWithReader = {.registerScripts = RegisterTypes<Reader>};
struct Sleeper : ScriptBehaviour {
    static void Describe(Description<Sleeper>& type) {
        type.Class<ScriptBehaviour>("Sleeper");
        type.Method("Awake", &Sleeper::Awake);
    }
    void Awake() { ++s_Awakened; }
    static inline int s_Awakened = 0;
};
struct Stranger : ScriptBehaviour { // registered by no area
    static void Describe(Description<Stranger>& type) { type.Class<ScriptBehaviour>("Test.Stranger"); }
};

Ref<Reader> FindReader() { return GameObject::Find("Reader")->GetComponent<Reader>(); }
} // namespace

TEST(Packer, StoredFieldsOfAnyShapeReachThePlayer) {
    PackedGame game(
        {{"First",
          [](auto& scene) {
              SetFields(GetManager("TimeManager"), {{"m_TimeScale", 0.125}});
              Ref<Transform> reader = Place(scene, "Reader");
              SetFields(reader, {{"m_LocalScale", Vector3(1, 2, 3)}, {"m_LocalPosition.y", 7}});
              // A text whose length changes the padding before the next field.
              PackedObject book = MakeAsset("TextAsset", "Book", {{"m_Script", "tides"}, {"m_Name", "Log"}});
              SetFields(reader->gameObject()->AddComponent<Reader>(), {{"book", book}});
              AddComponent(reader, "MeshFilter", {{"m_Mesh", nullptr}});
          }}},
        kWithReader);
    EXPECT_EQ(Time::timeScale(), 0.125f);
    EXPECT_EQ(FindReader()->transform()->localScale(), Vector3(1, 2, 3));
    EXPECT_EQ(FindReader()->transform()->localPosition(), Vector3(0, 7, 0));
    EXPECT_EQ(FindReader()->book->text(), "tides");
    EXPECT_EQ(FindReader()->book->name(), "Log");
}

TEST(Packer, PrefabsAndResourcesBelongToNoLevelAndOutliveTheOneThatMadeThem) {
    PackedGame game({{"First",
                      [](auto&) {
                          Ref<Transform> prefab = MakePrefab("Reader");
                          Place(prefab, "Glasses");
                          prefab->gameObject()->AddComponent<Reader>()->book =
                              As<TextAsset>(MakeAsset("TextAsset", "Book", {{"m_Script", "tides"}}));
                          AddResource("Crew/Reader", prefab);
                      }},
                     {"Second", [](auto&) {}}},
                    kWithReader);
    EXPECT_EQ(GameObject::Find("Reader"), nullptr);
    game.LoadLevel("Second");
    Ref<Reader> copy(Object::Instantiate(Resources::Load<Reader>("crew/reader")));
    EXPECT_EQ(copy->book->text(), "tides");
    EXPECT_EQ(copy->transform()->parent(), nullptr);
    EXPECT_EQ(copy->transform()->childCount(), 1);
}

TEST(Packer, ASpriteMayBeCutFromTheWhiteTexture) {
    PackedGame game({{"First", [](auto&) {}},
                     {"Second", [](auto& scene) {
                          AddComponent(Place(scene, "Eye"), "Camera");
                          AddComponent(
                              Place(scene, "Bar", {0, 0, 1}), "SpriteRenderer",
                              {{"m_Sprite", Sprite::Create(Texture2D::whiteTexture(), {0, 0, 4, 4}, {0.5f, 0.5f}, 1)},
                               {"m_Materials", {New<Material>(Shader::Find("Sprites/Default"))}},
                               {"m_Color", Color(1, 0, 0, 1)}});
                      }}});
    game.LoadLevel("Second");
    game.RunFrames();
    EXPECT_EQ(game.GetPixel(32, 32), 0xFF0000FF);
}

TEST(Packer, ALevelsFunctionMayCopyAndDestroyAsScriptsDo) {
    Sleeper::s_Awakened = 0;
    PackedGame game({{"First",
                      [](auto& scene) {
                          const Ref<Transform> prefab = MakePrefab("Crate");
                          prefab->gameObject()->AddComponent<Sleeper>();
                          for (int i = 0; i < 3; ++i) Object::Instantiate(prefab)->SetParent(scene);
                          Object::Destroy(scene->GetChild(0)->gameObject());
                          EXPECT_EQ(Sleeper::s_Awakened, 0);
                      }}},
                    {.registerScripts = RegisterTypes<Sleeper>});
    EXPECT_EQ(Object::FindObjectsOfType(&TypeOf<Sleeper>()).Count(), 2);
    EXPECT_EQ(Sleeper::s_Awakened, 2);
}

TEST(Packer, AFieldWithoutAStoredFormIsNamed) {
    struct Walker : ScriptBehaviour {
        static void Describe(Description<Walker>& type) {
            type.Class<ScriptBehaviour>("Walker");
            type.Field("steps", &Walker::steps);
            type.Field("way", &Walker::steps, NonSerialized());
        }
        size_t steps = 0;
    };
    const TemporaryFolder folder;
    RegisterTypes<Walker>();
    EXPECT_TRUE(PackGame(folder / "Data", {{"First", [](auto& scene) {
                                                Place(scene, "Hero")->gameObject()->template AddComponent<Walker>();
                                            }}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("\"steps\" of Walker can't be stored")));
}

TEST(Packer, ThingsThatALevelWouldLackStopThePacking) {
    const TemporaryFolder folder;
    static Ref<Transform> s_Hero;
    const auto makeHarbour = [](auto& scene) {
        AddComponent(scene, "Canvas");
        s_Hero = Place(scene, "Hero");
    };
    const auto makeIsland = [](auto& scene) { s_Hero->SetParent(scene); };
    EXPECT_FALSE(PackGame(folder / "Data", {{"Harbour", makeHarbour}, {"Island", makeIsland}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("scene of the level \"Harbour\" has a component"),
                                           HasSubstr("\"Hero\" was made for an earlier level")));
}

TEST(Packer, AReferenceThatThePlayerWouldReadAsNullStopsThePacking) {
    const TemporaryFolder folder;
    const auto makeLevel = [](auto& scene) {
        const auto hidden = New<Material>(Shader::Find("Diffuse")), gone = New<Material>(hidden);
        AddComponent(Place(scene, "Hut"), "MeshRenderer", {{"m_Materials", {hidden, gone}}});
        hidden->SetHideFlags(HideFlags::DontSave);
        Object::DestroyImmediate(gone, true);
    };
    EXPECT_FALSE(PackGame(folder / "Data", {{"First", makeLevel}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("\"Hut\" refers to the Material \"Diffuse\""),
                                           HasSubstr("\"Hut\" refers to an object that has been destroyed")));
}

TEST(Packer, ALevelThatRenamesTheTagsOfAnotherStopsThePacking) {
    const TemporaryFolder folder;
    const auto makeLevel = [](std::vector<std::string> tags, const char* layer) {
        return [=](auto&) { SetFields(GetManager("TagManager"), {{"tags", tags}, {"User Layer 8", layer}}); };
    };
    EXPECT_TRUE(PackGame(folder / "Data", {{"First", makeLevel({"Coin"}, "Ground")},
                                           {"Second", makeLevel({"Coin", "Boss"}, "Ground")}}));
    EXPECT_FALSE(PackGame(folder / "Data", {{"First", makeLevel({"Enemy", "Coin"}, "Ground")},
                                            {"Second", makeLevel({"Enemy"}, "Water")}}));
    EXPECT_THAT(TakeReports(),
                ElementsAre(HasSubstr("\"Second\" takes away the tag or layer \"Ground\""), HasSubstr("\"Coin\"")));
}

TEST(Packer, PackingAgainRemovesTheLevelsThatTheGameNoLongerHas) {
    const TemporaryFolder folder;
    const auto countFiles = [&] {
        const std::filesystem::directory_iterator files(folder / "Data");
        return std::distance(begin(files), end(files));
    };
    const LevelSource first = {"First", [](auto&) {}}, second = {"Second", [](auto&) {}},
                      third = {"Third", [](auto&) {}};
    EXPECT_TRUE(PackGame(folder / "Data", {first}));
    const auto count = countFiles();
    EXPECT_TRUE(PackGame(folder / "Data", {first, second, third}));
    EXPECT_EQ(countFiles(), count + 4);
    EXPECT_TRUE(PackGame(folder / "Data", {first}));
    EXPECT_EQ(countFiles(), count);
}

TEST(Packer, AllUsersMayReadEveryFileOfAGame) {
    const TemporaryFolder folder;
    const mode_t mask = umask(022);
    EXPECT_TRUE(PackGame(folder / "Data", {{"First", [](auto&) {
                                                SetFields(GetManager("PlayerSettings"), {{"productName", "Shared"}});
                                            }}}));
    umask(mask);
    EXPECT_TRUE(std::filesystem::exists(folder / "Info.plist"));
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder.path))
        EXPECT_NE(file.status().permissions() & std::filesystem::perms::others_read, std::filesystem::perms::none)
            << file;
}

TEST(Packer, MistakesAreNamedAndNoGameIsWritten) {
    const TemporaryFolder folder;
    EXPECT_FALSE(PackGame(
        folder / "Data",
        {{"First", [](auto& scene) {
              Ref<Transform> thing = Place(scene, "Thing");
              SetFields(thing, {{"m_LocalScale.w", 1}, {"m_LocalScale", {1, 2}}});
              AddComponent(thing, "SpriteRenderer", {{"m_Sprite", New<Texture2D>(4, 4)}, {"m_SortingOrder", 0.5}});
              SetFields(thing->gameObject()->AddComponent<Reader>(), {{"book", thing}});
              As<Texture2D>(New<Material>(Shader::Find("Diffuse")));
              AddComponent(thing, "Teapot");
              AddResource("thing", thing);
              Ref<Transform>()->position();
          }}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("no such field among x, y, z"), HasSubstr("Vector3f {x, y, z}"),
                                           HasSubstr("a reference to a Sprite"), HasSubstr("a whole number"),
                                           HasSubstr("a reference to a TextAsset"),
                                           HasSubstr("can't be used as a UlmarEngine.Texture2D"),
                                           HasSubstr("no component class \"Teapot\""), HasSubstr("MakePrefab"),
                                           HasSubstr("\"First\" threw")));
    EXPECT_FALSE(std::filesystem::exists(folder / "Data/mainData"));
}

TEST(Packer, FaultsThatOnlyThePlayerWouldNoticeStopThePacking) {
    const TemporaryFolder folder;
    const auto makeHarbour = [](auto& scene) {
        Place(scene, "Tower")->gameObject()->template AddComponent<Stranger>();
    };
    const auto makeIsland = [](auto&) { New<Material>(Shader::Find("Difuse")); };
    const auto makeReef = [](auto&) {
        Shader::Find("Foam");
        PackShader(R"(Shader "Foam" { SubShader { Pass {} } })");
        New<Material>(Ref<Shader>());
    };
    EXPECT_FALSE(
        PackGame(folder / "Data/",
                 {{"Harbour", makeHarbour}, {"HARBOUR", makeIsland}, {"Reef", makeReef}, {"Cave/1", [](auto&) {}}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("\"Harbour\" and \"HARBOUR\""), HasSubstr("\"Cave/1\""),
                                           HasSubstr("RegisterTypes<Stranger>"), HasSubstr("Near it: \"Diffuse\""),
                                           HasSubstr("A material needs a shader.")));
    EXPECT_FALSE(std::filesystem::exists(folder / "Data/mainData"));
    EXPECT_FALSE(PackGame(folder / "Game", {{"Harbour", makeHarbour}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("a folder \"Data\"")));
}

TEST(Packer, FaultsFoundWhileFilesAreWrittenStopThePacking) {
    const TemporaryFolder folder;
    static PackedObject s_Rock;
    const auto makeHarbour = [](auto& scene) {
        s_Rock = AddComponent(Place(scene, "Lighthouse"), "Rigidbody");
        AddComponent(MakePrefab("Boat"), "SpringJoint", {{"m_ConnectedBody", s_Rock}});
        const auto chart = New<Texture2D>(4, 4);
        chart->Apply(true, true); // leaves the pixels only on the device
        AddResource("Chart", chart);
    };
    const auto makeIsland = [](auto& scene) {
        AddComponent(Place(scene, "Hut"), "SpringJoint", {{"m_ConnectedBody", s_Rock}});
    };
    EXPECT_FALSE(PackGame(folder / "Data", {{"Harbour", makeHarbour}, {"Island", makeIsland}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("\"Hut\", in the level \"Island\", refers to \"Lighthouse\""),
                                           HasSubstr("\"Boat\", which is in no level, refers to \"Lighthouse\""),
                                           HasSubstr("is not readable"), HasSubstr("would be incomplete")));
    EXPECT_FALSE(std::filesystem::exists(folder / "Data/mainData"));
}

TEST(Packer, AShaderThatNamesAnUnknownShaderStopsThePacking) {
    const TemporaryFolder folder;
    auto makeLevel = [](auto&) {
        PackShader(R"(Shader "Sound" { SubShader { Pass {} } Fallback "Diffuse" Dependency "Far" = "Diffuse" })");
        PackShader(R"(Shader "Misspelt" { SubShader { Pass {} } Fallback "Difuse" Dependency "Far" = "Suond" })");
    };
    EXPECT_FALSE(PackGame(folder / "Data", {{"First", makeLevel}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'Misspelt' names 'Difuse' as its Fallback"),
                                           HasSubstr("'Misspelt' names 'Suond' as its Dependency")));
}

TEST(Packer, AShaderThatCannotRunStopsThePacking) {
    const TemporaryFolder folder;
    auto makeLevel = [](auto&) { PackShader(R"(Shader "Misspelt" { SubShader { UsePass "Diffuse/NONE" } })"); };
    EXPECT_FALSE(PackGame(folder / "Data", {{"First", makeLevel}}));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("No sub-shader of 'Misspelt' can run")));
}
