// Scripts that destroy, disable, re-parent and copy objects from inside every message that the engine sends, in the
// real player. Most of what can go wrong shows only under the sanitizers. The table is thousands of cells, so each run
// takes a part of every row; ULMAR_SOAK=1 takes all. A cell is a test: without --gtest_brief, a crash follows its name.
#include "Platform/App/SteppedMachine.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/HostileScripts/Deeds.h"
#include "Tests/HostileScripts/Occasions.h"
#include "Tests/HostileScripts/Stages.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TouchWindow.h"
#include <fstream>
#include <gmock/gmock.h>
#include <random>

namespace UlmarEngine::Hostile {
namespace {
/// What the engine may say to such scripts.
const char* const kRefusals[] = {
    "can't be destroyed at once during callbacks",
    "Cannot change GameObject hierarchy while activating",
    "depends on it",
    "needs a working Rigidbody",
    "because the game object is being destroyed",
    "while that is being rebuilt",
    "while the selection is changing",
    "do not match bindpose",
    "Bone influences do not match bones",
    "requires a mesh with skinning or blendshape",
    "RenderTexture.Create failed",
    "Unsupported light type",
    "Canvas element contains more than",
    "Failed to connect to master server",
    "has refused our connection",
    "Failed to send initial update", // of a copied view, to a player who has left meanwhile
};

/// The cells that show where the engine needs its guards.
const char* const kAlwaysTaken[] = {
    "OnDisable_EverythingDeactivated_DestroyAtOnce_Self",
    "OnDisable_EverythingDeactivated_DestroyAtOnce_Twin",
    "OnDisable_EverythingDestroyed_DestroyAtOnce_Parent",
    "OnDisable_EverythingDestroyed_Reactivate_Parent",
    "OnDisable_EverythingScriptDestroyed_Reactivate_Parent_Again",
    "OnDisable_EverythingScriptDestroyed_Reenable_Script",
    "OnDestroy_EverythingScriptDestroyed_DestroyAtOnce_Script",
    "OnDestroy_EverythingDestroyed_DestroyAtOnce_Parent",
    "OnDestroy_EverythingLevelEnds_Reactivate_Self",
    "OnCanvasHierarchyChanged_CanvasDestroyed_Reenable_Helper",
    "OnPointerEnter_Canvas_Disable_OthersComponent",
    "ModifyVertices_Canvas_DestroyAtOnce_Self",
    "GetModifiedMaterial_Canvas_DestroyAtOnce_Self",
};

struct Theatre {
    Theatre() { SkipDrawCalls(); }

    PackedGame game{GetStages(),
                    {.width = kScreenSize,
                     .height = kScreenSize,
                     .registerScripts = Script::RegisterTypes<Rogue, WindowRogue, CanvasRogue>}};
    TouchWindow window{game.GetMachine(), kScreenSize, kScreenSize};
};

void ExpectSoundHierarchy() {
    for (const Ref<Object>& each : Resources::FindObjectsOfTypeAll(&TypeOf<Rogue>())) {
        const Ref<Rogue> rogue(each);
        const Ref<GameObject> object = rogue->gameObject();
        ASSERT_TRUE(bool(object)) << "a script has outlived its game object";
        if (object->GetInstanceID() > 0 && !rogue->eye && !object->activeInHierarchy()) continue; // the prefab
        const Ref<Transform> parent = object->transform()->parent();
        const bool isActive = object->activeSelf() && (!parent || parent->gameObject()->activeInHierarchy());
        EXPECT_EQ(object->activeInHierarchy(), isActive) << object->name().Utf8();
        EXPECT_EQ(rogue->IsBetweenEnableAndDisable(), isActive && rogue->enabled()) << object->name().Utf8();
    }
}

Ref<Rogue> FindLeader() {
    for (const Ref<Object>& each : Object::FindObjectsOfType(&TypeOf<Rogue>()))
        if (Ref<Rogue>(each)->isLeader) return Ref<Rogue>(each);
    return nullptr;
}

/// The game goes on from test to test, since packing it takes seconds.
struct HostileScripts : testing::Test {
    static inline std::unique_ptr<Theatre> s_Theatre;
    static void TearDownTestSuite() { s_Theatre.reset(); }

    void SetUp() override {
        if (!s_Theatre) s_Theatre = std::make_unique<Theatre>();
        Rogue::livingCount = 0;
    }

    void TearDown() override {
        Rogue::onMessage = nullptr;
        if (s_Theatre) {
            ExpectSoundHierarchy();
            EndNetworkSessions();
            s_Theatre->game.GetMachine().inputDevices = {};
            s_Theatre->game.LoadLevel("Empty");
            EXPECT_EQ(Rogue::livingCount, 0) << "so many scripts have had no OnDestroy";
        }
        for (const std::string& report : TakeReports())
            EXPECT_TRUE(std::ranges::any_of(kRefusals, [&](auto text) { return report.find(text) != report.npos; }))
                << report;
    }

    /// Whether the message came. Those who hear it do the deed, so many times in all, and the leader first.
    static bool Perform(const Occasion& occasion, const Deed& deed, int times) {
        constexpr int kMostFrames = 30, kFramesAfter = 3;
        PackedGame& game = s_Theatre->game;
        bool wasHeard = false;
        const auto listen = [&](Rogue& hearer, std::string_view message) {
            if (message != occasion.message || !(wasHeard || hearer.isLeader)) return;
            wasHeard = true;
            if (times-- > 0 && Ref<Rogue>(&hearer)) deed.commit(hearer);
        };
        if (!occasion.provoke) Rogue::onMessage = listen;
        game.LoadLevel(occasion.stage);
        if (occasion.provoke) {
            game.RunFrames(2);
            Rogue::onMessage = listen;
            Performance performance{game, FindLeader(), wasHeard};
            occasion.provoke(performance);
        }
        for (int frame = 0; frame < kMostFrames && !wasHeard; ++frame) game.RunFrames();
        game.RunFrames(kFramesAfter);
        Rogue::onMessage = nullptr;
        return wasHeard;
    }

    /// From now on, one in so many messages makes its hearer do some deed.
    void BeginRiot(unsigned seed, unsigned oneIn, int mostDeeds) {
        Rogue::onMessage = [=, random = std::mt19937(seed)](Rogue& hearer, std::string_view) mutable {
            if (random() % oneIn != 0 || mostDeeds <= 0 || !Ref<Rogue>(&hearer)) return;
            --mostDeeds;
            GetDeeds()[random() % GetDeeds().size()].commit(hearer);
        };
    }
};

struct Cell : HostileScripts {
    Cell(const Occasion& occasion, const Deed& deed, int times) : occasion(occasion), deed(deed), times(times) {}
    void TestBody() override { EXPECT_TRUE(Perform(occasion, deed, times)) << "the message never came"; }

    const Occasion occasion;
    const Deed& deed;
    const int times;
};

/// Deeds inside deeds, in any message, with several levels at once and while they end.
struct Riot : HostileScripts {
    explicit Riot(unsigned seed) : seed(seed) {}
    void TestBody() override {
        PackedGame& game = s_Theatre->game;
        const std::vector<LevelSource> stages = GetStages();
        std::mt19937 random(seed);
        BeginRiot(seed, 2 << seed % 5, 60);
        for (const bool isAdditive : {false, true, false}) {
            game.LoadLevel(stages[1 + random() % (stages.size() - 1)].name.c_str(), isAdditive);
            const int finger = game.GetMachine().PressFinger({kScreenSize / 2, kScreenSize / 2});
            game.RunFrames(2);
            game.GetMachine().LiftFinger(finger);
            game.RunFrames(2);
            ExpectSoundHierarchy();
        }
    }
    const unsigned seed;
};

void AddTest(const std::string& name, const std::function<HostileScripts*()>& make) {
    testing::RegisterTest("HostileScripts", name.c_str(), nullptr, nullptr, __FILE__, __LINE__, make);
}

const bool s_AreTestsAdded = [] {
    const bool isSoak = getenv("ULMAR_SOAK") && getenv("ULMAR_SOAK") == std::string_view("1");
    const size_t stride = isSoak ? 1 : 23; // no divisor of a row's length, so that the rows take different deeds
    size_t index = 0;
    for (const Occasion& occasion : GetOccasions()) {
        const std::string row = std::string(occasion.message) + "_" + occasion.stage + occasion.variant;
        for (const Deed& deed : GetDeeds())
            for (const int times : {1, 6}) {
                const std::string name = row + "_" + deed.name + (times > 1 ? "_Again" : "");
                if (index++ % stride == 0 || std::ranges::count(kAlwaysTaken, name))
                    AddTest(name, [=, &deed] { return new Cell(occasion, deed, times); });
            }
    }
    for (unsigned seed = 0; seed < (isSoak ? 1000 : 30); ++seed)
        AddTest("Riot_" + std::to_string(seed), [=] { return new Riot(seed); });
    return true;
}();
} // namespace

TEST_F(HostileScripts, RiotWhileTheEngineEnds) {
    for (const LevelSource& stage : GetStages()) s_Theatre->game.LoadLevel(stage.name.c_str(), true);
    BeginRiot(1, 2, 200);
    s_Theatre.reset();
}

TEST(HostileOccasions, CoverEveryMessageForScripts) {
    std::ifstream header("Runtime/Objects/Messages/BuiltinMessages.h");
    const std::vector<Occasion> occasions = GetOccasions();
    int count = 0;
    for (std::string line; getline(header, line);) {
        const size_t end = line.find("\", kToScripts");
        if (end == line.npos) continue;
        const size_t begin = line.find('"') + 1;
        const std::string message = line.substr(begin, end - begin);
        EXPECT_TRUE(std::ranges::count(occasions, message, &Occasion::message)) << message << " needs an occasion";
        ++count;
    }
    EXPECT_GT(count, 0);
}

} // namespace UlmarEngine::Hostile
