/*
 * Turns the plain records of the engine into the objects that scripts work with. Each conversion
 * creates a new object and translates numbers on the way: flags to bool, seconds to dates and two
 * halves to one score. AddToArray also files the result in a list that the caller has sized
 * beforehand.
 */
#include "ScriptApi/Social/GameCenterData.h"
#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine {
using namespace SocialPlatforms;
using namespace SocialPlatforms::Impl;

void GcUserProfileData::Describe(Description<GcUserProfileData>& type) {
    type.Struct("UlmarEngine.SocialPlatforms.GameCenter.GcUserProfileData");
}
void GcAchievementDescriptionData::Describe(Description<GcAchievementDescriptionData>& type) {
    type.Struct("UlmarEngine.SocialPlatforms.GameCenter.GcAchievementDescriptionData");
}
void GcAchievementData::Describe(Description<GcAchievementData>& type) {
    type.Struct("UlmarEngine.SocialPlatforms.GameCenter.GcAchievementData");
}
void GcScoreData::Describe(Description<GcScoreData>& type) {
    type.Struct("UlmarEngine.SocialPlatforms.GameCenter.GcScoreData");
}

// 0 gives 1 January 1970 and 86400 the day after. Negative seconds lie before 1970.
static DateTime ToDate(int32_t seconds) { return DateTime(1970, 1, 1).AddSeconds(seconds); }

Ref<UserProfile> GcUserProfileData::ToUserProfile() const {
    // The record says nothing about presence, so each player starts as Offline. Only the value 1
    // makes a friend.
    return New<UserProfile>(userName, userID, isFriend == 1, UserState::Offline, image);
}

void GcUserProfileData::AddToArray(Array<Ref<UserProfile>>& array, int32_t number) const {
    // The list isn't enlarged: with 3 places, the numbers 0 to 2 are stored, and others are logged
    // and dropped.
    if (number < 0 || number >= array.Count()) return Debug::Log("A player came for whom the list has no place.");
    array[number] = ToUserProfile();
}

Ref<AchievementDescription> GcAchievementDescriptionData::ToAchievementDescription() const {
    return New<AchievementDescription>(m_Identifier, m_Title, m_Image, m_AchievedDescription, m_UnachievedDescription,
                                       m_Hidden != 0, m_Points);
}

Ref<Achievement> GcAchievementData::ToAchievement() const {
    return New<Achievement>(m_Identifier, m_PercentCompleted, m_Completed != 0, m_Hidden != 0,
                            ToDate(m_LastReportedDate));
}

Ref<Score> GcScoreData::ToScore() const {
    // The low half must become unsigned first, or its sign would fill the upper 32 bits. High 1
    // and low -1 give 4294967296 + 4294967295 = 8589934591; without the cast the result would be
    // -1.
    const int64_t value = int64_t(m_ValueHigh) << 32 | uint32_t(m_ValueLow);
    return New<Score>(m_Category, value, m_PlayerID, ToDate(m_Date), m_FormattedValue, m_Rank);
}

// Keeps the order of the records; no records give an empty array.
Array<Ref<IScore>> ToScores(const Array<GcScoreData>& records) {
    Array<Ref<IScore>> scores;
    for (const GcScoreData& record : records) scores.Add(record.ToScore());
    return scores;
}

} // namespace UlmarEngine
