// The scripts' social platform in the real player, with the local service.
#include "Platform/App/MainLoop.h"
#include "Platform/App/Services/LocalGameCenter.h"
#include "Platform/App/SteppedMachine.h"
#include "Platform/App/System/ReplaceFile.h"
#include "ScriptApi/Social/GameCenterData.h"
#include "ScriptApi/Social/GameCenterPlatform.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/TemporaryFolder.h"
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using namespace UlmarEngine;
using namespace SocialPlatforms;
using GameCenter::GameCenterPlatform;
using testing::HasSubstr;

namespace {
/// The local service with friends added.
struct Club : App::LocalGameCenter {
    using LocalGameCenter::LocalGameCenter;
    // The ids that LoadFriends answers with. A test may change the list between two requests, and
    // the next request sees the change.
    std::vector<std::string> friends = {"7", "8"};
    void LoadFriends(Answer<std::vector<std::string>> answer) override { answer(friends, ""); }
    void LoadPlayers(const std::vector<std::string>& ids, Answer<std::vector<Player>> answer) override {
        // The first id alone decides who answers: if it is the local player's, the whole list goes
        // to the base service, otherwise each id gets a made-up name, such as "Player 8" for "8".
        // The list must not be empty, since front() needs an element.
        if (ids.front() == GetLocalPlayer().id) return LocalGameCenter::LoadPlayers(ids, answer);
        std::vector<Player> players;
        for (const std::string& id : ids) players.push_back({"Player " + id, id});
        answer(players, "");
    }
};

/// One run of a game. The service keeps its data in a file between runs.
struct Session {
    // The body runs after all members are built, so the platform already exists when the service
    // is installed. The pointer is global: a new session replaces the service of the one before.
    explicit Session(const std::string& path) : service(path) { App::GameCenter::installed = &service; }

    /// Makes a request with a callback, plays until that is called, and returns the result.
    template <class T> T Await(auto request) {
        // The callback shares ownership of the slot, so it may still be called after Await has
        // given up. The optional tells a missing answer from an answer of false.
        const auto answer = std::make_shared<std::optional<T>>();
        request([answer](const T& result) { *answer = result; });
        for (int frame = 0; frame < 10 && !*answer; ++frame) {
            App::RunDueWork();
            game.RunFrames();
        }
        // Without an answer after ten frames value() throws, so the test fails instead of hanging.
        return answer->value();
    }
    bool Authenticate() {
        return Await<bool>([&](auto done) { social->Authenticate(social->localUser(), done); });
    }
    bool ReportScore(int64_t score) {
        return Await<bool>([&](auto done) { social->ReportScore(score, "fish", done); });
    }

    // Declared first, so that it is built before the game and the platform and outlives both.
    Club service;
    PackedGame game{{{"Quay", [](auto&) {}}}};
    const Ref<GameCenterPlatform> social = New<GameCenterPlatform>();
};
} // namespace

TEST(Social, ScoresAndAchievementsAreThereAtTheNextStart) {
    const TemporaryFolder folder;
    const std::string path = folder / "service";
    constexpr int64_t kBest = 3'000'000'000; // doesn't fit into 32 bits
    {
        Session first(path);
        // Nobody is authenticated yet. The request must fail, but its callback must still be
        // called, or Await would throw.
        EXPECT_FALSE(first.ReportScore(1));
        EXPECT_NO_THROW(first.social->ReportProgress("storm", 100, nullptr)) << "the game doesn't ask how it went";
        ASSERT_TRUE(first.Authenticate());
        EXPECT_EQ(first.social->localUser()->userName(), "Player");
        // The lower score is accepted too, yet it must not replace the best one, which the second
        // session checks.
        EXPECT_TRUE(first.ReportScore(kBest) && first.ReportScore(5));
        EXPECT_TRUE(first.Await<bool>([&](auto done) { first.social->ReportProgress("storm", 100, done); }));
    }
    Session second(path);
    const Ref<GameCenterPlatform> social = second.social;
    // Scores and achievements outlive a run, being authenticated does not.
    EXPECT_FALSE(social->localUser()->authenticated());
    ASSERT_TRUE(second.Authenticate());

    const auto achievements =
        second.Await<Array<Ref<IAchievement>>>([&](auto done) { social->LoadAchievements(done); });
    ASSERT_EQ(achievements.Count(), 1);
    EXPECT_TRUE(achievements[0]->completed());

    const Ref<ILeaderboard> board = social->CreateLeaderboard();
    board->SetId("fish");
    // The second round shows that a board can be loaded again, and that its loading state is set
    // and cleared anew.
    for (int request = 0; request < 2; ++request) {
        EXPECT_TRUE(second.Await<bool>([&](auto done) {
            social->LoadScores(board, done);
            // This runs inside the request, before Await plays a frame, so the answer must not
            // come within LoadScores itself.
            EXPECT_TRUE(social->GetLoading(board)) << "while its latest request runs";
        }));
        EXPECT_FALSE(social->GetLoading(board));
    }
    EXPECT_EQ(board.As<Impl::Leaderboard>()->scores()[0]->value(), kBest);
    EXPECT_THAT(board.As<Impl::Leaderboard>()->ToString().Utf8(), HasSubstr("users: Global, time: AllTime"));

    const auto users = second.Await<Array<Ref<IUserProfile>>>([&](auto done) {
        // The local id comes first, so Club hands both ids to the base service. The unknown "x" is
        // left out of the result without making the request fail.
        social->LoadUsers({"local", "x"}, done);
    });
    ASSERT_EQ(users.Count(), 1);
    EXPECT_EQ(users[0].As<Impl::UserProfile>()->image()->width(), 76);

    using App::Property;
    const Property storm = {Property::Dictionary{{"id", {"storm"}}, {"points", {int64_t(30)}}}};
    // Set while the game is already running, so the descriptions have to be read from the bundle
    // info when they are requested.
    second.game.GetMachine().bundleInfo = {Property::Dictionary{{"Ulmar_Achievements", {Property::Array{storm}}}}};
    const auto descriptions = second.Await<Array<Ref<IAchievementDescription>>>(
        [&](auto done) { social->LoadAchievementDescriptions(done); });
    EXPECT_EQ(descriptions[0]->points(), 30);
}

TEST(Social, CopiesOfAGameKeepEachOthersAchievements) {
    const TemporaryFolder folder;
    const std::string path = folder / "service";
    const auto expectSuccess = [](const std::string& error) { EXPECT_EQ(error, ""); };
    // Two services on one file stand for two running copies of the game. Both authenticate before
    // either reports, so neither has seen the other's achievements by then.
    App::LocalGameCenter copies[] = {App::LocalGameCenter(path), App::LocalGameCenter(path)};
    for (App::LocalGameCenter& copy : copies) copy.Authenticate(expectSuccess);
    copies[0].ReportAchievement({.id = "storm", .percentComplete = 100}, expectSuccess);
    copies[1].ReportAchievement({.id = "calm", .percentComplete = 30}, expectSuccess);
    // The other copy has already stored 100 for this id. The report succeeds, but the higher value
    // must stay, so the file's content has to be merged and not overwritten.
    copies[1].ReportAchievement({.id = "storm", .percentComplete = 30}, expectSuccess);

    std::map<std::string, double> percents;
    // The map is read right after this call, which works because the service answers before it
    // returns.
    copies[1].LoadAchievements([&](const auto& achievements, const std::string&) {
        for (const auto& each : achievements) percents[each.id] = each.percentComplete;
    });
    EXPECT_THAT(percents, testing::ElementsAre(testing::Pair("calm", 30), testing::Pair("storm", 100)));

    // The temporary stream is closed at the end of this statement, so the damage is in the file
    // before the next call reads it.
    std::ofstream(path) << "damage";
    // The damage is reported once. The second call has to succeed, so a damaged file does not lock
    // the player out.
    copies[0].Authenticate([](const std::string& error) { EXPECT_THAT(error, HasSubstr(".damaged")); });
    copies[0].Authenticate(expectSuccess);

    std::filesystem::remove(path);
    std::filesystem::create_directory(path + App::kDraftSuffix); // so that nothing can be written
    copies[0].ReportAchievement({.id = "flood", .percentComplete = 100}, [](const std::string& error) {
        EXPECT_THAT(error, HasSubstr("could not be written"));
    });
    // A report that could not be written must leave no trace in memory either, or the service
    // would show progress that the next start doesn't have.
    copies[0].LoadAchievements([](const auto& achievements, const std::string&) {
        for (const auto& each : achievements) EXPECT_NE(each.id, "flood") << "it can be reported again";
    });
}

TEST(Social, LoadsFriendsFiltersLeaderboardsAndResetsAchievements) {
    Session session("");
    const Ref<GameCenterPlatform> social = session.social;
    const auto loadFriends = [&](auto done) { social->LoadFriends(social->localUser(), done); };
    EXPECT_FALSE(session.Await<bool>(loadFriends));
    ASSERT_TRUE(session.Authenticate());
    EXPECT_TRUE(session.Await<bool>(loadFriends));
    // A reference to the user's own list, so the count after the later request is that of the new
    // content.
    const auto& friends = social->localUser().As<Impl::LocalUser>()->friends();
    ASSERT_EQ(friends.Count(), 2);
    EXPECT_EQ(friends[1]->userName(), "Player 8");
    EXPECT_TRUE(friends[1]->isFriend());
    EXPECT_EQ(friends[1].As<Impl::UserProfile>()->image()->width(), 76);
    session.service.friends.clear();
    // An empty list is a success and has to replace the two friends loaded before.
    EXPECT_TRUE(session.Await<bool>(loadFriends));
    EXPECT_EQ(friends.Count(), 0) << "none is left";

    ASSERT_TRUE(session.ReportScore(-5));
    const auto best = session.Await<Array<Ref<IScore>>>([&](auto done) { social->LoadScores("fish", done); });
    ASSERT_EQ(best.Count(), 1);
    EXPECT_EQ(best[0]->value(), -5);
    const Ref<Impl::Leaderboard> board = social->CreateLeaderboard().As<Impl::Leaderboard>();
    board->SetId("fish");
    // Player 8 has no score on the board and "local" has one, so the filter leaves 0 and 1 scores.
    // The local user's own score has to be there in both cases.
    for (const auto& [user, count] : {std::pair("8", 0), {"local", 1}}) {
        board->SetUserFilter({user});
        EXPECT_TRUE(session.Await<bool>([&](auto done) { social->LoadScores(board, done); }));
        EXPECT_EQ(board->scores().Count(), count) << user;
        EXPECT_EQ(board->localUserScore()->value(), -5);
    }

    const auto report = [&](double percent) {
        return session.Await<bool>([&](auto done) { social->ReportProgress("storm", percent, done); });
    };
    EXPECT_TRUE(report(100));
    // From 100 down to 40 is refused here, and the same 40 passes after the reset. That shows that
    // the reset reaches the value which reports are compared with.
    EXPECT_FALSE(report(40)) << "progress must not go back";
    EXPECT_TRUE(session.Await<bool>([](auto done) { GameCenterPlatform::ResetAllAchievements(done); }));
    EXPECT_TRUE(report(40)) << "a reset allows lower progress";
    const auto left = session.Await<Array<Ref<IAchievement>>>([&](auto done) { social->LoadAchievements(done); });
    ASSERT_EQ(left.Count(), 1);
    EXPECT_EQ(left[0]->percentCompleted(), 40);
}
