// Scripts that destroy, disable, re-parent and copy objects from inside every message that the engine sends, in the
// real player. Most of what can go wrong shows only under the sanitizers. The table is thousands of cells, so each run
// takes a part of every row; ULMAR_SOAK=1 takes all. A cell is a test: without --gtest_brief, a crash follows its name.
#include "Platform/App/SteppedMachine.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/HostileScripts/Actions.h"
#include "Tests/HostileScripts/MessageCases.h"
#include "Tests/HostileScripts/TestLevels.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TouchWindow.h"
#include <fstream>
#include <gmock/gmock.h>
#include <random>

namespace UlmarEngine::Hostile {
namespace {
/// The reports that such scripts may cause.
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
    "Failed to send initial update", // a copied view's, to a player who has left
};

/// Cells that fail if the engine lacks one of its guards. They run every time.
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

struct SharedGame {
    SharedGame() { SkipDrawCalls(); }

    PackedGame game{
        GetTestLevels(),
        {.width = kScreenSize,
         .height = kScreenSize,
         .registerScripts = Script::RegisterTypes<HostileScript, HostileWindowScript, HostileCanvasScript>}};
    TouchWindow window{game.GetMachine(), kScreenSize, kScreenSize};
};

void ExpectSoundHierarchy() {
    for (const Ref<Object>& each : Resources::FindObjectsOfTypeAll(&TypeOf<HostileScript>())) {
        const Ref<HostileScript> script(each);
        const Ref<GameObject> object = script->gameObject();
        ASSERT_TRUE(bool(object)) << "a script has outlived its game object";
        if (object->GetInstanceID() > 0 && !script->viewCamera && !object->activeInHierarchy()) continue; // a prefab
        const Ref<Transform> parent = object->transform()->parent();
        const bool isActive = object->activeSelf() && (!parent || parent->gameObject()->activeInHierarchy());
        EXPECT_EQ(object->activeInHierarchy(), isActive) << object->name().Utf8();
        EXPECT_EQ(script->IsBetweenEnableAndDisable(), isActive && script->enabled()) << object->name().Utf8();
    }
}

Ref<HostileScript> FindLeader() {
    for (const Ref<Object>& each : Object::FindObjectsOfType(&TypeOf<HostileScript>()))
        if (Ref<HostileScript>(each)->isLeader) return Ref<HostileScript>(each);
    return nullptr;
}

/// All tests share one game, since packing it takes seconds.
struct HostileScripts : testing::Test {
    static inline std::unique_ptr<SharedGame> s_SharedGame;
    static void TearDownTestSuite() { s_SharedGame.reset(); }

    void SetUp() override {
        if (!s_SharedGame) s_SharedGame = std::make_unique<SharedGame>();
        HostileScript::awakeCount = 0;
    }

    void TearDown() override {
        HostileScript::onMessage = nullptr;
        if (s_SharedGame) {
            ExpectSoundHierarchy();
            EndNetworkSessions();
            s_SharedGame->game.GetMachine().inputDevices = {};
            s_SharedGame->game.LoadLevel("Empty");
            EXPECT_EQ(HostileScript::awakeCount, 0) << "number of scripts without an OnDestroy";
        }
        for (const std::string& report : TakeReports())
            EXPECT_TRUE(std::ranges::any_of(kRefusals, [&](auto text) { return report.find(text) != report.npos; }))
                << report;
    }

    /// Has the scripts that receive the message run the action, up to so many times in all, the leader first. Returns
    /// whether the message came.
    static bool RunCase(const MessageCase& messageCase, const Action& action, int times) {
        constexpr int kMostFrames = 30, kFramesAfter = 3;
        PackedGame& game = s_SharedGame->game;
        bool wasReceived = false;
        const auto listen = [&](HostileScript& receiver, std::string_view message) {
            if (message != messageCase.message || !(wasReceived || receiver.isLeader)) return;
            wasReceived = true;
            if (times-- > 0 && Ref<HostileScript>(&receiver)) action.run(receiver);
        };
        if (!messageCase.trigger) HostileScript::onMessage = listen;
        game.LoadLevel(messageCase.level);
        if (messageCase.trigger) {
            game.RunFrames(2);
            HostileScript::onMessage = listen;
            LevelRun run{game, FindLeader(), wasReceived};
            messageCase.trigger(run);
        }
        for (int frame = 0; frame < kMostFrames && !wasReceived; ++frame) game.RunFrames();
        game.RunFrames(kFramesAfter);
        HostileScript::onMessage = nullptr;
        return wasReceived;
    }

    /// From now on, one in `oneIn` messages makes its receiver run a random action.
    void BeginRandomActions(unsigned seed, unsigned oneIn, int mostActions) {
        HostileScript::onMessage = [=, random = std::mt19937(seed)](HostileScript& receiver, std::string_view) mutable {
            if (random() % oneIn != 0 || mostActions <= 0 || !Ref<HostileScript>(&receiver)) return;
            --mostActions;
            GetActions()[random() % GetActions().size()].run(receiver);
        };
    }
};

struct Cell : HostileScripts {
    Cell(const MessageCase& messageCase, const Action& action, int times)
        : messageCase(messageCase),
          action(action),
          times(times) {}
    void TestBody() override { EXPECT_TRUE(RunCase(messageCase, action, times)) << "the message never came"; }

    const MessageCase messageCase;
    const Action& action;
    const int times;
};

/// Random actions in all messages, nested too, with several levels at once and while levels end.
struct RandomActions : HostileScripts {
    explicit RandomActions(unsigned seed) : seed(seed) {}
    void TestBody() override {
        PackedGame& game = s_SharedGame->game;
        const std::vector<LevelSource> levels = GetTestLevels();
        std::mt19937 random(seed);
        BeginRandomActions(seed, 2 << seed % 5, 60);
        for (const bool isAdditive : {false, true, false}) {
            game.LoadLevel(levels[1 + random() % (levels.size() - 1)].name.c_str(), isAdditive);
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
    const size_t stride = isSoak ? 1 : 23; // no divisor of a row's length, so that the rows take different actions
    size_t index = 0;
    for (const MessageCase& messageCase : GetMessageCases()) {
        const std::string row = std::string(messageCase.message) + "_" + messageCase.level + messageCase.variant;
        for (const Action& action : GetActions())
            for (const int times : {1, 6}) {
                const std::string name = row + "_" + action.name + (times > 1 ? "_Again" : "");
                if (index++ % stride == 0 || std::ranges::count(kAlwaysTaken, name))
                    AddTest(name, [=, &action] { return new Cell(messageCase, action, times); });
            }
    }
    for (unsigned seed = 0; seed < (isSoak ? 1000 : 30); ++seed)
        AddTest("Random_" + std::to_string(seed), [=] { return new RandomActions(seed); });
    return true;
}();
} // namespace

TEST_F(HostileScripts, RandomActionsWhileTheEngineEnds) {
    for (const LevelSource& level : GetTestLevels()) s_SharedGame->game.LoadLevel(level.name.c_str(), true);
    BeginRandomActions(1, 2, 200);
    s_SharedGame.reset();
}

TEST(HostileMessageCases, CoverEveryMessageForScripts) {
    std::ifstream header("Runtime/Objects/Messages/BuiltinMessages.h");
    const std::vector<MessageCase> cases = GetMessageCases();
    int count = 0;
    for (std::string line; getline(header, line);) {
        const size_t end = line.find("\", kToScripts");
        if (end == line.npos) continue;
        const size_t begin = line.find('"') + 1;
        const std::string message = line.substr(begin, end - begin);
        EXPECT_TRUE(std::ranges::count(cases, message, &MessageCase::message)) << message << " has no MessageCase";
        ++count;
    }
    EXPECT_GT(count, 0);
}

} // namespace UlmarEngine::Hostile
