/*
 * Runs the game center bindings from end to end, with a fake service and fake script types around
 * them. The tests call natives as scripts would, and Service answers on another thread. The
 * answers get back to scripts through the machine's Step and DeliverGameCenterCallback, which
 * Frame calls in that order. Platform and Board play the script side and note each call in s_Log,
 * which Frame returns and empties.
 */
#include "Platform/App/Services/GameCenter.h"
#include "Runtime/Bindings/GameCenter/BindGameCenter.h"
#include "Runtime/Bindings/GameCenter/GameCenterState.h"
#include "ScriptApi/Social/GameCenterData.h"
#include "Tests/Device/World.h"
#include <thread>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {
std::vector<std::string> s_Log; // the calls that scripts got

template <class... A> void Note(const char* method, const A&... arguments) {
    std::string line = method;
    // The empty string in front gives the list its element type even when there are no arguments.
    // Empty texts are skipped, so they leave no stray spaces in the line.
    for (const String& text : {String(""), Value(arguments).ToString()...})
        if (text.Length() > 0) line += " " + text.Utf8();
    s_Log.push_back(line);
}
struct Platform : ScriptObject { // the engine looks for this name
    static void Describe(Description<Platform>& type) {
        type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.GameCenter.GameCenterPlatform");
        // The plus turns a lambda without captures into a plain function pointer.
        type.Method(
            "AuthenticateCallbackWrapper", +[](int32_t result) { Note("Authenticate", result); });
        type.Method(
            "TriggerFriendsCallbackWrapper", +[](int32_t result) { Note("Friends", result); });
        type.Method(
            "TriggerUsersCallbackWrapper", +[] { Note("Users"); });
        type.Method(
            "ClearUsers", +[](int32_t size) { Note("ClearUsers", size); });
        type.Method(
            "SetUser", +[](const GcUserProfileData& data, int32_t i) { Note("SetUser", data.userName, i); });
        // Notes the index alone, since the picture may be missing.
        type.Method(
            "SetUserImage", +[](const Ref<Texture2D>&, int32_t i) { Note("SetUserImage", i); });
        type.Method(
            "ProgressCallbackWrapper", +[](bool success) { Note("Progress", success); });
        type.Method(
            "ScoreLoaderCallbackWrapper", +[](const Array<GcScoreData>& scores) {
                // The 64-bit score arrives as two 32-bit halves.
                for (const GcScoreData& score : scores) Note("Score", score.m_ValueLow, score.m_ValueHigh);
            });
        type.Method(
            "LeaderboardCallbackWrapper", +[](bool success) { Note("Leaderboard", success); });
    }
};

// A leaderboard object of the script side. Its methods are called on the instance, unlike the
// static ones of Platform.
struct Board : ScriptObject {
    static void Describe(Description<Board>& type) {
        type.Class<ScriptObject>("Test.Board");
        type.Method("SetTitle", &Board::SetTitle);
        type.Method("SetMaxRange", &Board::SetMaxRange);
    }
    void SetTitle(const String& title) { Note("Title", title); }
    void SetMaxRange(uint32_t range) { Note("Range", range); }
};

/// Answers before the request returns, but on another thread.
struct Service : App::GameCenter {
    bool authenticated = false;
    std::vector<Achievement> achievements = {{"harvest", 80, false, false, 0, false},
                                             {"first", 100, true, false, 0, false}};
    std::vector<double> reported;
    std::string error;

    template <class F, class... A> static void Answer(const F& answer, const A&... results) {
        // Joining before the return keeps the captured references valid, and means that the answer
        // has been given when the request returns.
        std::thread([&] { answer(results...); }).join();
    }
    void Authenticate(Done done) override {
        authenticated = true;
        Answer(done, std::string());
    }
    bool IsAuthenticated() override { return authenticated; }
    Player GetLocalPlayer() override { return {"Bob", "1"}; }
    bool IsUnderage() override { return true; }
    // The type is written with its class name, because the function Answer above hides it.
    void LoadFriends(GameCenter::Answer<std::vector<std::string>> answer) override {
        Answer(answer, std::vector<std::string>(), error);
    }
    void LoadPlayers(const std::vector<std::string>& ids, GameCenter::Answer<std::vector<Player>> answer) override {
        std::vector<Player> players;
        for (const std::string& id : ids) players.push_back({"Player " + id, id});
        Answer(answer, players, error);
    }
    void LoadPhoto(const std::string&, GameCenter::Answer<Picture> answer) override {
        // Every picture fails to load, which lets the tests check that users still arrive.
        Answer(answer, Picture(), std::string("no photo"));
    }
    void LoadAchievements(GameCenter::Answer<std::vector<Achievement>> answer) override {
        Answer(answer, achievements, std::string());
    }
    void LoadAchievementDescriptions(GameCenter::Answer<std::vector<AchievementDescription>>) override {}
    void LoadAchievementPicture(const std::string&, GameCenter::Answer<Picture>) override {}
    void ReportAchievement(const Achievement& achievement, Done done) override {
        // Recorded even when an error is then answered, so the list shows which requests got as
        // far as the service.
        reported.push_back(achievement.percentComplete);
        Answer(done, error);
    }
    void ResetAchievements(Done) override {}
    void ReportScore(const std::string&, int64_t, Done) override {}
    void LoadScores(const ScoreRequest& request, GameCenter::Answer<Leaderboard> answer) override {
        // The score is 2^32 + 5, so its low half is 5 and its high half 1. A value that fits in 32
        // bits would not show a lost upper half.
        Leaderboard board{"Farmers", {{request.category, (int64_t(1) << 32) + 5, 0, "", "", 1}}, {}, 12};
        Answer(answer, board, std::string());
    }
    void ShowAchievements(App::ViewController&) override {}
    void ShowLeaderboard(App::ViewController&, const std::string&, int) override {}
};

// Adjacent literals are joined by the compiler, which gives the full name under which a native is
// looked up.
#define PLATFORM(method) "UlmarEngine.SocialPlatforms.GameCenter.GameCenterPlatform::" method
#define LEADERBOARD(method) "UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::" method
Native<void()> s_Authenticate{PLATFORM("Internal_Authenticate")};
Native<bool()> s_Authenticated{PLATFORM("Internal_Authenticated")};
Native<String()> s_UserName{PLATFORM("Internal_UserName")};
Native<void()> s_LoadFriends{PLATFORM("Internal_LoadFriends")};
Native<void(const Array<String>&)> s_LoadUsers{PLATFORM("Internal_LoadUsers")};
Native<void(const String&, double)> s_ReportProgress{PLATFORM("Internal_ReportProgress")};
Native<void(const String&)> s_LoadScores{PLATFORM("Internal_LoadScores")};
Native<void(ScriptObject*, const String&, int32_t, int32_t, int32_t, int32_t)> s_LoadBoard{
    LEADERBOARD("Internal_LoadScores")};
Native<bool(const ScriptObject*)> s_IsLoading{LEADERBOARD("Loading")};
Native<void(ScriptObject*)> s_Dispose{LEADERBOARD("Dispose")};

struct GameCenterTest : testing::Test {
    App::SteppedMachine machine;
    ScriptWorld world{{BindGameCenter}};
    GameCenterTest() {
        RegisterTypes<Platform, Board>();
        // The log is global, so calls left by an earlier test are dropped here.
        s_Log.clear();
    }
    /// Runs a frame, and returns the calls that scripts got.
    std::vector<std::string> Frame() {
        // The step comes first, to let in what the service answered on its own thread. The call
        // after it then delivers a single waiting callback to scripts.
        machine.Step();
        DeliverGameCenterCallback();
        return std::exchange(s_Log, {});
    }
};
} // namespace

TEST_F(GameCenterTest, WithoutTheServiceNobodyIsAuthenticated) {
    s_Authenticate();
    s_LoadFriends();
    // Without a service the failure is reported at once, so no frame has to run.
    EXPECT_THAT(s_Log, ElementsAre("Authenticate 0", "Friends 0"));
    EXPECT_FALSE(s_Authenticated());
    EXPECT_EQ(s_UserName(), "");
}

TEST_F(GameCenterTest, AnswersReachScriptsOneAFrame) {
    Service service;
    App::GameCenter::installed = &service;
    s_Authenticate();
    // Scripts must not be called from the service's thread, so the answer waits although it has
    // already been given.
    EXPECT_THAT(s_Log, IsEmpty()) << "the service answered on another thread";
    machine.Step(2);
    EXPECT_THAT(Frame(), ElementsAre("Authenticate 1"));
    EXPECT_EQ(s_UserName(), "Bob");

    // With no users to load, scripts get the closing "Users" call and nothing before it.
    s_LoadUsers({});
    s_LoadFriends();
    machine.Step();
    EXPECT_THAT(Frame(), ElementsAre("Users"));
    // Both answers were waiting, but the second is held for a frame of its own.
    EXPECT_THAT(Frame(), ElementsAre("Friends 1"));

    s_LoadUsers({"7", "8"});
    // The players and their pictures are separate requests to the service, so the machine steps
    // several times before the result is complete.
    machine.Step();
    machine.Step();
    // One delivery may consist of several calls. The list is sized first and then filled, and
    // "Users" comes last, when scripts can read it. The images are set although no picture could
    // be loaded.
    EXPECT_THAT(Frame(), ElementsAre("ClearUsers 2", "SetUser Player 7 0", "SetUser Player 8 1", "SetUserImage 0",
                                     "SetUserImage 1", "Users"));

    service.error = "no network";
    s_LoadUsers({"9"});
    s_LoadFriends();
    machine.Step();
    // A failed load empties the users and still makes the closing call, so a script that waits for
    // it goes on. These are separate deliveries, hence three frames.
    for (const char* call : {"ClearUsers 0", "Users", "Friends 0"}) EXPECT_THAT(Frame(), ElementsAre(call));
}

TEST_F(GameCenterTest, ProgressNeverGoesBack) {
    Service service;
    App::GameCenter::installed = &service;
    // The service already holds 80 for "harvest" and 100 for "first". So 50 and a second 100 are
    // refused, while 90 is an advance and "new" has no earlier progress to compare with.
    for (auto [id, progress] : {std::pair("harvest", 50.0), {"first", 100.0}, {"harvest", 90.0}, {"new", 10.0}}) {
        s_ReportProgress(id, progress);
        machine.Step(2);
        EXPECT_THAT(Frame(), ElementsAre(progress == 90 || progress == 10 ? "Progress True" : "Progress False")) << id;
    }
    // The refused values never reached the service.
    EXPECT_THAT(service.reported, ElementsAre(90, 10));

    // The first attempt at 30 fails and the second succeeds. A failed report must not be
    // remembered as progress made, or the same value would be refused the second time.
    for (const char* error : {"no network", ""}) {
        service.error = error;
        s_ReportProgress("new", 30);
        machine.Step(2);
        EXPECT_THAT(Frame(), ElementsAre(*error ? "Progress False" : "Progress True")) << "a game may try again";
    }
}

TEST_F(GameCenterTest, Leaderboards) {
    Service service;
    App::GameCenter::installed = &service;
    s_LoadScores("farm");
    // The two halves of 2^32 + 5, low one first.
    EXPECT_THAT(Frame(), ElementsAre("Score 5 1"));

    // Both boards start loading, but one is disposed of and released before its answer is
    // delivered.
    Ref<Board> board = New<Board>(), gone = New<Board>();
    s_LoadBoard(&*board, "farm", 1, 10, 0, 2);
    s_LoadBoard(&*gone, "farm", 1, 10, 0, 2);
    EXPECT_TRUE(s_IsLoading(&*board));
    // Has to come before the last reference is dropped, so that the pending answer no longer leads
    // to the object.
    s_Dispose(&*gone);
    gone = nullptr;
    // Just one board gets its range and title, so the answer for the other was dropped. The board
    // is filled in before the closing callback tells scripts that it is ready.
    EXPECT_THAT(Frame(), ElementsAre("Range 12", "Title Farmers", "Leaderboard True"));
    EXPECT_FALSE(s_IsLoading(&*board));
    s_Dispose(&*board);
}
