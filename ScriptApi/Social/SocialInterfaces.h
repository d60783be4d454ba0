/*
 * Declares what a game sees of a social service: abstract players, achievements, scores and
 * leaderboards, and ISocialPlatform, which takes the requests for them. The requests return
 * nothing; a Done callback gives success or failure, a Loaded callback an array of results. A
 * caller creates a leaderboard through the platform, sets it up through the interface's setters
 * and then passes it to LoadScores.
 */
#pragma once
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptCore/DateTime.h"

/// Interfaces of any service for players, achievements and scores. GameCenterPlatform is the only one.
namespace UlmarEngine::SocialPlatforms {

enum class UserState { Online, OnlineAndAway, OnlineAndBusy, Offline, Playing };
// Sent to the engine as a number by GcLeaderboard::LoadScores: Global is 0 and FriendsOnly 1, so
// the order must stay.
enum class UserScope { Global, FriendsOnly };
// Also sent as a number, from Today as 0 to AllTime as 2.
enum class TimeScope { Today, Week, AllTime };
void Describe(EnumDescription<UserState>& type);
void Describe(EnumDescription<UserScope>& type);
void Describe(EnumDescription<TimeScope>& type);

/// A range of ranks. The best player has rank 1.
struct Range {
    // The first rank and the number of ranks, not the last one: from 11 with count 10 covers 11 to
    // 20. The defaults cover no rank.
    int32_t from = 0, count = 0;
};

class IUserProfile {
public:
    virtual ~IUserProfile() = default;
    virtual String userName() const = 0;
    virtual String id() const = 0;
    virtual bool isFriend() const = 0;
    virtual UserState state() const = 0;
};

// The base is virtual because LocalUser reaches IUserProfile twice, through UserProfile and
// through this class. With one shared base, UserProfile's getters serve both.
class ILocalUser : public virtual IUserProfile {
public:
    virtual bool authenticated() const = 0;
};

class IAchievement {
public:
    virtual ~IAchievement() = default;
    virtual String id() const = 0;
    virtual void SetId(const String& id) = 0;
    virtual double percentCompleted() const = 0;
    virtual void SetPercentCompleted(double percent) = 0;
    virtual bool completed() const = 0;
    virtual bool hidden() const = 0;
    virtual DateTime lastReportedDate() const = 0;
};

class IAchievementDescription {
public:
    virtual ~IAchievementDescription() = default;
    virtual String id() const = 0;
    virtual void SetId(const String& id) = 0;
    virtual String title() const = 0;
    virtual String achievedDescription() const = 0;
    virtual String unachievedDescription() const = 0;
    virtual bool hidden() const = 0;
    virtual int32_t points() const = 0;
};

class IScore {
public:
    virtual ~IScore() = default;
    virtual String leaderboardID() const = 0;
    virtual void SetLeaderboardID(const String& id) = 0;
    virtual int64_t value() const = 0;
    virtual void SetValue(int64_t value) = 0;
};

class ILeaderboard {
public:
    virtual ~ILeaderboard() = default;
    virtual String id() const = 0;
    virtual UserScope userScope() const = 0;
    virtual Range range() const = 0;
    virtual TimeScope timeScope() const = 0;
    virtual void SetId(const String& id) = 0;
    virtual void SetUserScope(UserScope scope) = 0;
    virtual void SetRange(Range range) = 0;
    virtual void SetTimeScope(TimeScope scope) = 0;
};

/// Answers come to the callbacks, most of them in a later frame. Who wants none gives null.
class ISocialPlatform {
public:
    using Done = Delegate<void(bool success)>;
    // Carries no success flag, unlike Done.
    template <class T> using Loaded = Delegate<void(const Array<Ref<T>>&)>;

    virtual ~ISocialPlatform() = default;
    virtual void Authenticate(const Ref<ILocalUser>& user, Done callback) = 0;
    // The answer tells only success. ILocalUser has no getter for the list of friends; LocalUser
    // has one.
    virtual void LoadFriends(const Ref<ILocalUser>& user, Done callback) = 0;
    virtual Ref<ILocalUser> localUser() = 0;
    virtual void LoadAchievementDescriptions(Loaded<IAchievementDescription> callback) = 0;
    /// Takes percents. Answers false, too, when the player had got as far before.
    virtual void ReportProgress(const String& id, double progress, Done callback) = 0;
    virtual void LoadAchievements(Loaded<IAchievement> callback) = 0;
    virtual void ReportScore(int64_t score, const String& board, Done callback) = 0;
    virtual void LoadScores(const String& category, Loaded<IScore> callback) = 0;
    // The board is both the request and the place for the answer, so the callback gets only
    // success. The overload above hands the scores to the callback instead.
    virtual void LoadScores(const Ref<ILeaderboard>& board, Done callback) = 0;
    virtual bool GetLoading(const Ref<ILeaderboard>& board) = 0;
    virtual void ShowAchievementsUI() = 0;
    virtual void ShowLeaderboardUI() = 0;
    virtual void LoadUsers(const Array<String>& userIds, Loaded<IUserProfile> callback) = 0;
    virtual Ref<ILeaderboard> CreateLeaderboard() = 0;
    virtual Ref<IAchievement> CreateAchievement() = 0;
};

} // namespace UlmarEngine::SocialPlatforms
