#pragma once
#include "ScriptApi/Social/SocialInterfaces.h"

namespace UlmarEngine::SocialPlatforms::GameCenter {

/// Achievements and leaderboards. Until the local player is authenticated, requests fail at once:
///     auto social = New<GameCenterPlatform>();
///     social->Authenticate(social->localUser(), {this, &Results::OnAuthenticated});
/// Answers come frames later, perhaps in another level. A method is passed over if its script is gone by then; a lambda
/// is called all the same, and must not rely on `this`.
/// All its objects share one callback for each kind of request: a second request takes the first one's answer.
class GameCenterPlatform : public ScriptObject, public ISocialPlatform {
public:
    static void Describe(Description<GameCenterPlatform>& type);

    void Authenticate(const Ref<ILocalUser>& user, Done callback) override;
    void LoadFriends(const Ref<ILocalUser>& user, Done callback) override;
    Ref<ILocalUser> localUser() override;
    void LoadAchievementDescriptions(Loaded<IAchievementDescription> callback) override;
    void ReportProgress(const String& id, double progress, Done callback) override;
    void LoadAchievements(Loaded<IAchievement> callback) override;
    void ReportScore(int64_t score, const String& board, Done callback) override;
    void LoadScores(const String& category, Loaded<IScore> callback) override;
    void LoadScores(const Ref<ILeaderboard>& board, Done callback) override;
    bool GetLoading(const Ref<ILeaderboard>& board) override;
    void ShowAchievementsUI() override;
    void ShowLeaderboardUI() override;
    void LoadUsers(const Array<String>& userIds, Loaded<IUserProfile> callback) override;
    Ref<ILeaderboard> CreateLeaderboard() override;
    Ref<IAchievement> CreateAchievement() override;

    static void ResetAllAchievements(Done callback);
    static void ShowDefaultAchievementCompletionBanner(bool value);
    static void ShowLeaderboardUI(const String& leaderboardID, TimeScope timeScope);

private:
    bool VerifyAuthentication();
};

} // namespace UlmarEngine::SocialPlatforms::GameCenter
