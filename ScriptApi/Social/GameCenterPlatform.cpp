/*
 * Connects the social interface to the engine's game service, which answers through callbacks. A
 * request stores its callback in s_Platform and calls a Native; the engine then calls one of the
 * wrappers by name, which turns records into objects and runs the stored callback. Friends, users
 * and achievement descriptions come in steps: a list is cleared to a size, filled by number and
 * then handed over by a trigger. Requests that use VerifyAuthentication don't reach the engine for
 * an unauthenticated player, but give their callback false or an empty list at once.
 */
#include "ScriptApi/Social/GameCenterPlatform.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Social/GcLeaderboard.h"

// A macro, because only literals are joined with the literal that follows them, as in PLATFORM
// "::Internal_UserID".
#define PLATFORM "UlmarEngine.SocialPlatforms.GameCenter.GameCenterPlatform"

namespace UlmarEngine::SocialPlatforms::GameCenter {
using namespace Impl;

namespace {
Native<void()> authenticate{PLATFORM "::Internal_Authenticate"};
Native<bool()> authenticated{PLATFORM "::Internal_Authenticated"};
Native<String()> userName{PLATFORM "::Internal_UserName"};
Native<String()> userID{PLATFORM "::Internal_UserID"};
Native<bool()> underage{PLATFORM "::Internal_Underage"};
Native<Ref<Texture2D>()> userImage{PLATFORM "::Internal_UserImage"};
Native<void()> loadFriends{PLATFORM "::Internal_LoadFriends"};
Native<void()> loadAchievementDescriptions{PLATFORM "::Internal_LoadAchievementDescriptions"};
Native<void()> loadAchievements{PLATFORM "::Internal_LoadAchievements"};
Native<void(const String&, double)> reportProgress{PLATFORM "::Internal_ReportProgress"};
Native<void(int64_t, const String&)> reportScore{PLATFORM "::Internal_ReportScore"};
Native<void(const String&)> loadScoresOfCategory{PLATFORM "::Internal_LoadScores"};
Native<void()> showAchievementsUI{PLATFORM "::Internal_ShowAchievementsUI"};
Native<void()> showLeaderboardUI{PLATFORM "::Internal_ShowLeaderboardUI"};
Native<void(const Array<String>&)> loadUsers{PLATFORM "::Internal_LoadUsers"};
Native<void()> resetAllAchievements{PLATFORM "::Internal_ResetAllAchievements"};
Native<void(bool)> showDefaultAchievementBanner{PLATFORM "::Internal_ShowDefaultAchievementBanner"};
Native<void(const String&, int32_t)> showSpecificLeaderboardUI{PLATFORM "::Internal_ShowSpecificLeaderboardUI"};

using Done = ISocialPlatform::Done;
template <class T> using Loaded = ISocialPlatform::Loaded<T>;
using Profiles = Array<Ref<UserProfile>>;

// Holds one callback for each kind of request. A second request of the same kind replaces the
// first one's callback, and an answer goes to whichever is stored when it arrives.
struct Statics {
    Done authenticateCallback, friendsCallback, progressCallback, scoreCallback, leaderboardCallback, resetAchievements;
    Loaded<IAchievementDescription> achievementDescriptionLoaderCallback;
    Loaded<IAchievement> achievementLoaderCallback;
    Loaded<IScore> scoreLoaderCallback;
    Loaded<IUserProfile> usersCallback;

    // Results that arrive one by one.
    Array<Ref<AchievementDescription>> adCache;
    Profiles friends, users;

    Ref<LocalUser> localUser;
    List<Ref<GcLeaderboard>> gcBoards; // all requests for a leaderboard's scores, the newest last
} s_Platform;

// Needed because an array of Ref<T> isn't an array of Ref<Interface> in C++, even if T implements
// Interface. Copies the references in order, not the objects.
template <class Interface, class T> Array<Ref<Interface>> AsArrayOf(const Array<Ref<T>>& objects) {
    return Array<Ref<Interface>>(objects.begin(), objects.end());
}

// Lets requests be made without a callback: null is skipped.
template <class Callback, class Result> void Answer(const Callback& callback, const Result& result) {
    if (callback != nullptr) callback(result);
}

// Creates the player on first use, so the other functions never meet a null localUser, also after
// the statics were reset.
LocalUser& GetLocalUser() {
    if (!s_Platform.localUser) s_Platform.localUser = New<LocalUser>();
    return *s_Platform.localUser;
}

// Overwrites the existing object instead of making a new one, so references that scripts hold show
// the new values. The friends aren't touched; they come with TriggerFriendsCallbackWrapper.
void PopulateLocalUser() {
    LocalUser& user = GetLocalUser();
    user.SetAuthenticated(authenticated());
    user.SetUserName(userName());
    user.SetUserID(userID());
    user.SetUnderage(underage());
    user.SetImage(userImage());
}

/// Resets the array to null entries, unless it already has this size.
template <class T> void SafeClearArray(Array<T>& array, int32_t size) {
    // With an equal size the old entries remain until they are overwritten by number. For a list
    // of 3 and a new size of 5, all 5 entries become null.
    if (array.Count() != size) array.assign(size_t(size), nullptr);
}

template <class T> void SafeSetImage(const Array<Ref<T>>& array, const Ref<Texture2D>& texture, int32_t number) {
    if (number < 0 || number >= array.Count())
        return Debug::Log("A picture came for an entry that the newest answer doesn't have: it is dropped.");
    // The entry must have been set before its picture comes, because SafeClearArray leaves null
    // entries.
    array[number]->SetImage(texture);
}

// ---- what the engine calls by name

void AuthenticateCallbackWrapper(int32_t result) {
    // Without a callback the player isn't filled in here; localUser() does it later, as the id is
    // still the default.
    if (s_Platform.authenticateCallback == nullptr) return;
    PopulateLocalUser();
    // Comes after PopulateLocalUser so that the callback already sees the player's name and id.
    // Only 1 means success.
    s_Platform.authenticateCallback(result == 1);
}

void ClearFriends(int32_t size) { SafeClearArray(s_Platform.friends, size); }
void SetFriends(const GcUserProfileData& data, int32_t number) { data.AddToArray(s_Platform.friends, number); }
void SetFriendImage(const Ref<Texture2D>& texture, int32_t number) {
    SafeSetImage(s_Platform.friends, texture, number);
}
void TriggerFriendsCallbackWrapper(int32_t result) {
    // Stored before the callback runs, so it can read the friends from the local user. This
    // happens for failed results too, with whatever the list holds.
    GetLocalUser().SetFriends(AsArrayOf<IUserProfile>(s_Platform.friends));
    Answer(s_Platform.friendsCallback, result == 1);
}

void ClearUsers(int32_t size) { SafeClearArray(s_Platform.users, size); }
void SetUser(const GcUserProfileData& data, int32_t number) { data.AddToArray(s_Platform.users, number); }
void SetUserImage(const Ref<Texture2D>& texture, int32_t number) { SafeSetImage(s_Platform.users, texture, number); }
void TriggerUsersCallbackWrapper() { Answer(s_Platform.usersCallback, AsArrayOf<IUserProfile>(s_Platform.users)); }

void ClearAchievementDescriptions(int32_t size) { SafeClearArray(s_Platform.adCache, size); }
void SetAchievementDescription(const GcAchievementDescriptionData& data, int32_t number) {
    // Relies on ClearAchievementDescriptions having made enough room: the number isn't compared to
    // the size here, as AddToArray does for players.
    s_Platform.adCache[number] = data.ToAchievementDescription();
}
void SetAchievementDescriptionImage(const Ref<Texture2D>& texture, int32_t number) {
    SafeSetImage(s_Platform.adCache, texture, number);
}
void TriggerAchievementDescriptionCallback() {
    if (s_Platform.achievementDescriptionLoaderCallback == nullptr) return;
    // An empty list is only logged, not treated as a failure: the callback still gets it.
    if (s_Platform.adCache.empty()) Debug::Log("The service describes no achievements.");
    s_Platform.achievementDescriptionLoaderCallback(AsArrayOf<IAchievementDescription>(s_Platform.adCache));
}

// Unlike the descriptions, achievements come in one call, so they need no cache and are built anew
// for each answer.
void AchievementCallbackWrapper(const Array<GcAchievementData>& result) {
    if (s_Platform.achievementLoaderCallback == nullptr) return;
    if (result.empty()) Debug::Log("The player has no achievements yet.");
    Array<Ref<IAchievement>> achievements;
    for (const GcAchievementData& data : result) achievements.Add(data.ToAchievement());
    s_Platform.achievementLoaderCallback(achievements);
}

void ProgressCallbackWrapper(bool success) { Answer(s_Platform.progressCallback, success); }
void ScoreCallbackWrapper(bool success) { Answer(s_Platform.scoreCallback, success); }
void LeaderboardCallbackWrapper(bool success) { Answer(s_Platform.leaderboardCallback, success); }
void TriggerResetAchievementCallback(bool result) { Answer(s_Platform.resetAchievements, result); }
// Answers LoadScores for a category. Requests for a leaderboard object go through GcLeaderboard
// instead.
void ScoreLoaderCallbackWrapper(const Array<GcScoreData>& result) {
    Answer(s_Platform.scoreLoaderCallback, ToScores(result));
}
} // namespace

void GameCenterPlatform::Describe(Description<GameCenterPlatform>& type) {
    type.Class<ScriptObject>(PLATFORM);
    // Assigning a fresh Statics drops the callbacks, lists, local user and leaderboard requests
    // together, and covers fields that are added later.
    type.ResetStatics([] { s_Platform = {}; });
// Uses the function's own name as the registered one, so renaming a wrapper also changes the name
// by which the engine has to call it.
#define CALLBACK(name) type.Method(#name, name)
    CALLBACK(AuthenticateCallbackWrapper);
    CALLBACK(ClearFriends);
    CALLBACK(SetFriends);
    CALLBACK(SetFriendImage);
    CALLBACK(TriggerFriendsCallbackWrapper);
    CALLBACK(ClearUsers);
    CALLBACK(SetUser);
    CALLBACK(SetUserImage);
    CALLBACK(TriggerUsersCallbackWrapper);
    CALLBACK(ClearAchievementDescriptions);
    CALLBACK(SetAchievementDescription);
    CALLBACK(SetAchievementDescriptionImage);
    CALLBACK(TriggerAchievementDescriptionCallback);
    CALLBACK(AchievementCallbackWrapper);
    CALLBACK(ProgressCallbackWrapper);
    CALLBACK(ScoreCallbackWrapper);
    CALLBACK(LeaderboardCallbackWrapper);
    CALLBACK(TriggerResetAchievementCallback);
    CALLBACK(ScoreLoaderCallbackWrapper);
#undef CALLBACK
}

// ---- requests

Ref<ILocalUser> GameCenterPlatform::localUser() {
    // Asks the engine only while the id is still the default, which covers a player who was
    // authenticated without a callback. Once an id is filled in, the stored values are returned as
    // they are.
    if (GetLocalUser().id() == UserProfile::kDefaultID && authenticated()) PopulateLocalUser();
    return s_Platform.localUser;
}

// Goes through localUser() rather than the stored object, so a player whom the engine has
// authenticated in the meantime is noticed.
bool GameCenterPlatform::VerifyAuthentication() {
    if (localUser()->authenticated()) return true;
    Debug::Log("The local player must be authenticated first.");
    return false;
}

// The user argument is ignored, since there is just one local player. There is no check by
// VerifyAuthentication, as this is the request that makes it succeed.
void GameCenterPlatform::Authenticate(const Ref<ILocalUser>&, Done callback) {
    s_Platform.authenticateCallback = callback;
    authenticate();
}

void GameCenterPlatform::LoadFriends(const Ref<ILocalUser>&, Done callback) {
    s_Platform.friendsCallback = callback;
    loadFriends();
}

void GameCenterPlatform::LoadUsers(const Array<String>& userIds, Loaded<IUserProfile> callback) {
    // The callback runs before this method returns and isn't stored, so an earlier request that
    // still waits keeps its own.
    if (!VerifyAuthentication()) return Answer(callback, Array<Ref<IUserProfile>>());
    s_Platform.usersCallback = callback;
    if (userIds.empty()) s_Platform.users = {}; // the engine then answers without sending any
    loadUsers(userIds);
}

void GameCenterPlatform::LoadAchievementDescriptions(Loaded<IAchievementDescription> callback) {
    if (!VerifyAuthentication()) return Answer(callback, Array<Ref<IAchievementDescription>>());
    s_Platform.achievementDescriptionLoaderCallback = callback;
    loadAchievementDescriptions();
}

void GameCenterPlatform::LoadAchievements(Loaded<IAchievement> callback) {
    if (!VerifyAuthentication()) return Answer(callback, Array<Ref<IAchievement>>());
    s_Platform.achievementLoaderCallback = callback;
    loadAchievements();
}

void GameCenterPlatform::ReportProgress(const String& id, double progress, Done callback) {
    if (!VerifyAuthentication()) return Answer(callback, false);
    s_Platform.progressCallback = callback;
    reportProgress(id, progress);
}

// Sent without VerifyAuthentication, so the result always comes from the engine through
// TriggerResetAchievementCallback.
void GameCenterPlatform::ResetAllAchievements(Done callback) {
    s_Platform.resetAchievements = callback;
    resetAllAchievements();
}

void GameCenterPlatform::ReportScore(int64_t score, const String& board, Done callback) {
    if (!VerifyAuthentication()) return Answer(callback, false);
    s_Platform.scoreCallback = callback;
    reportScore(score, board);
}

void GameCenterPlatform::LoadScores(const String& category, Loaded<IScore> callback) {
    if (!VerifyAuthentication()) return Answer(callback, Array<Ref<IScore>>());
    s_Platform.scoreLoaderCallback = callback;
    loadScoresOfCategory(category);
}

// Fills the given leaderboard itself; the callback learns only whether it worked. For an
// unauthenticated player it answers false before the board's type is looked at, so the exception
// needs an authenticated one.
void GameCenterPlatform::LoadScores(const Ref<ILeaderboard>& board, Done callback) {
    if (!VerifyAuthentication()) return Answer(callback, false);
    s_Platform.leaderboardCallback = callback;
    const Ref<Leaderboard> own = board.As<Leaderboard>();
    if (!own) throw InvalidCastException("Scores are loaded into a leaderboard that CreateLeaderboard has made.");
    // Kept in the list so that GetLoading can find the request by its leaderboard.
    s_Platform.gcBoards.Add(New<GcLeaderboard>(own));
    s_Platform.gcBoards.back()->LoadScores();
}

bool GameCenterPlatform::GetLoading(const Ref<ILeaderboard>& board) {
    if (!VerifyAuthentication()) return false;
    // A leaderboard can be loaded more than once. If requests 0 and 2 are both for this board,
    // number 2 decides, and the state of the older one is ignored.
    for (int i = s_Platform.gcBoards.Count() - 1; i >= 0; --i) // the newest first
        if (s_Platform.gcBoards[i]->Contains(board)) return s_Platform.gcBoards[i]->Loading();
    return false;
}

// Makes the class that LoadScores accepts. The object is blank and unknown to the service until it
// is used in a request.
Ref<ILeaderboard> GameCenterPlatform::CreateLeaderboard() { return New<Leaderboard>(); }
Ref<IAchievement> GameCenterPlatform::CreateAchievement() { return New<Achievement>(); }

void GameCenterPlatform::ShowAchievementsUI() { showAchievementsUI(); }
void GameCenterPlatform::ShowLeaderboardUI() { showLeaderboardUI(); }
// The time scope crosses to the engine as its number, so the order of the enumerators is part of
// the interface.
void GameCenterPlatform::ShowLeaderboardUI(const String& leaderboardID, TimeScope timeScope) {
    showSpecificLeaderboardUI(leaderboardID, int32_t(timeScope));
}
void GameCenterPlatform::ShowDefaultAchievementCompletionBanner(bool value) { showDefaultAchievementBanner(value); }

} // namespace UlmarEngine::SocialPlatforms::GameCenter
