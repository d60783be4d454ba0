/*
 * Declares the records in which the engine delivers players, achievements and scores, each with a
 * method that converts it into the matching script object. Flags are int32_t rather than bool, and
 * a 64-bit score is split in two, so the fields should be read through the conversions.
 */
#pragma once
#include "ScriptApi/Social/Achievement.h"
#include "ScriptApi/Social/Leaderboard.h"
#include "ScriptApi/Social/UserProfile.h"

namespace UlmarEngine {

// Records that the engine passes to GameCenterPlatform. Dates are in seconds since 1970.

struct GcUserProfileData {
    static void Describe(Description<GcUserProfileData>& type);
    String userName, userID;
    // Counts as true only for 1, whereas the flags of the achievement records count for anything
    // but 0.
    int32_t isFriend = 0;
    Ref<Texture2D> image;

    Ref<SocialPlatforms::Impl::UserProfile> ToUserProfile() const;
    // The number is the place in the array, counted from 0; the array must already have its final
    // size.
    void AddToArray(Array<Ref<SocialPlatforms::Impl::UserProfile>>& array, int32_t number) const;
};

struct GcAchievementDescriptionData {
    static void Describe(Description<GcAchievementDescriptionData>& type);
    String m_Identifier, m_Title;
    Ref<Texture2D> m_Image;
    String m_AchievedDescription, m_UnachievedDescription;
    int32_t m_Hidden = 0, m_Points = 0;

    Ref<SocialPlatforms::Impl::AchievementDescription> ToAchievementDescription() const;
};

struct GcAchievementData {
    static void Describe(Description<GcAchievementData>& type);
    String m_Identifier;
    double m_PercentCompleted = 0;
    // The date fits 32 bits of seconds, which end in January 2038.
    int32_t m_Completed = 0, m_Hidden = 0, m_LastReportedDate = 0;

    Ref<SocialPlatforms::Impl::Achievement> ToAchievement() const;
};

struct GcScoreData {
    static void Describe(Description<GcScoreData>& type);
    String m_Category;
    int32_t m_ValueLow = 0, m_ValueHigh = 0; ///< low and high half of a 64-bit number
    int32_t m_Date = 0;
    String m_FormattedValue, m_PlayerID;
    int32_t m_Rank = 0;

    Ref<SocialPlatforms::Impl::Score> ToScore() const;
};
Array<Ref<SocialPlatforms::IScore>> ToScores(const Array<GcScoreData>& records);

} // namespace UlmarEngine
