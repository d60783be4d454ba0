/*
 * Gives the social enums and the plain data classes their script names, constructors and text
 * forms. The Describe functions tie each C++ type to a full name, and a class also to its base.
 * The short constructors of UserProfile and Score pass on to the full ones with values for what
 * isn't known yet. The ToString methods only read fields and ask nothing of the platform.
 */
#include "ScriptApi/Social/Achievement.h"
#include "ScriptApi/Social/Leaderboard.h"
#include "ScriptApi/Social/UserProfile.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::SocialPlatforms {

// Each name is registered beside the enumerator itself, so a new enumerator must be added here too
// before it has a script name.
void Describe(EnumDescription<UserState>& type) {
    using enum UserState;
    type.Enum("UlmarEngine.SocialPlatforms.UserState", {{"Online", Online},
                                                        {"OnlineAndAway", OnlineAndAway},
                                                        {"OnlineAndBusy", OnlineAndBusy},
                                                        {"Offline", Offline},
                                                        {"Playing", Playing}});
}
void Describe(EnumDescription<UserScope>& type) {
    using enum UserScope;
    type.Enum("UlmarEngine.SocialPlatforms.UserScope", {{"Global", Global}, {"FriendsOnly", FriendsOnly}});
}
void Describe(EnumDescription<TimeScope>& type) {
    using enum TimeScope;
    type.Enum("UlmarEngine.SocialPlatforms.TimeScope", {{"Today", Today}, {"Week", Week}, {"AllTime", AllTime}});
}

namespace Impl {
// ---- players

void UserProfile::Describe(Description<UserProfile>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.UserProfile");
}
void LocalUser::Describe(Description<LocalUser>& type) {
    // The base is UserProfile, as in the C++ class; the interface ILocalUser isn't named in the
    // registration.
    type.Class<UserProfile>("UlmarEngine.SocialPlatforms.Impl.LocalUser");
}

// Width and height of the image that a profile gets when none is given.
constexpr int32_t kDefaultImageSize = 32;
// Creates a new texture for each such profile, so image() has one to return even before SetImage.
UserProfile::UserProfile()
    : UserProfile("Uninitialized", kDefaultID, false, UserState::Offline,
                  New<Texture2D>(kDefaultImageSize, kDefaultImageSize)) {}

UserProfile::UserProfile(String name, String id, bool isFriend, UserState state, Ref<Texture2D> image)
    : m_UserName(name),
      m_ID(id),
      m_IsFriend(isFriend),
      m_State(state),
      m_Image(image) {}

String UserProfile::ToString() const { return Format("{0} - {1} - {2} - {3}", m_ID, m_UserName, m_IsFriend, m_State); }

// ---- achievements

void Achievement::Describe(Description<Achievement>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.Achievement");
}
void AchievementDescription::Describe(Description<AchievementDescription>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.AchievementDescription");
}

// The percentage and the completed flag are taken as given: 100 percent doesn't set completed by
// itself.
Achievement::Achievement(String id, double percentCompleted, bool completed, bool hidden, DateTime lastReportedDate)
    : m_ID(id),
      m_PercentCompleted(percentCompleted),
      m_Completed(completed),
      m_Hidden(hidden),
      m_LastReportedDate(lastReportedDate) {}

String Achievement::ToString() const {
    return Format("{0} - {1} - {2} - {3} - {4}", m_ID, m_PercentCompleted, m_Completed, m_Hidden, m_LastReportedDate);
}

AchievementDescription::AchievementDescription(String id, String title, Ref<Texture2D> image,
                                               String achievedDescription, String unachievedDescription, bool hidden,
                                               int32_t points)
    : m_ID(id),
      m_Title(title),
      m_Image(image),
      m_AchievedDescription(achievedDescription),
      m_UnachievedDescription(unachievedDescription),
      m_Hidden(hidden),
      m_Points(points) {}

// The hidden flag comes last, after the points, and the image is left out.
String AchievementDescription::ToString() const {
    return Format("{0} - {1} - {2} - {3} - {4} - {5}", m_ID, m_Title, m_AchievedDescription, m_UnachievedDescription,
                  m_Points, m_Hidden);
}

// ---- scores

void Score::Describe(Description<Score>& type) { type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.Score"); }
void Leaderboard::Describe(Description<Leaderboard>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.Leaderboard");
}

// Delegates with the unknown player's ID, the current time and rank -1. Ranks begin at 1, so -1
// marks a score without one.
Score::Score(String leaderboardID, int64_t value)
    : Score(leaderboardID, value, UserProfile::kDefaultID, DateTime::Now(), "", -1) {}

Score::Score(String leaderboardID, int64_t value, String userID, DateTime date, String formattedValue, int32_t rank)
    : m_LeaderboardID(leaderboardID),
      m_Value(value),
      m_UserID(userID),
      m_Date(date),
      m_FormattedValue(formattedValue),
      m_Rank(rank) {}

String Score::ToString() const {
    return Format("Rank: {0}, value: {1}, leaderboard: {2}, player: {3}, date: {4}", m_Rank, m_Value, m_LeaderboardID,
                  m_UserID, m_Date);
}

// A new leaderboard prints its range as 1+10: the first rank and how many, not the last rank.
String Leaderboard::ToString() const {
    return Format("ID: {0}, title: {1}, loading: {2}, range: {3}+{4}, of: {5}, scores: {6}, users: {7}, time: {8}, "
                  "filtered users: {9}",
                  m_ID, m_Title, m_Loading, m_Range.from, m_Range.count, m_MaxRange, m_Scores.Count(), m_UserScope,
                  m_TimeScope, m_UserIDs.Count());
}
} // namespace Impl
} // namespace UlmarEngine::SocialPlatforms
