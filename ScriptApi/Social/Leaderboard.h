/*
 * Holds both sides of a score request in plain objects. A caller sets the ID, scopes, range and
 * filter of a Leaderboard, GcLeaderboard::LoadScores reads them, and the answer comes back through
 * SetScores, SetLocalUserScore, SetMaxRange and SetTitle. Request and answer are separate fields:
 * changing the request neither starts a load nor drops the scores already held.
 */
#pragma once
#include "ScriptApi/Social/SocialInterfaces.h"

namespace UlmarEngine::SocialPlatforms::Impl {

/// What a player has reached on a leaderboard.
class Score : public ScriptObject, public IScore {
public:
    static void Describe(Description<Score>& type);
    Score(String leaderboardID, int64_t value); ///< dated now, without a player or a rank
    Score(String leaderboardID, int64_t value, String userID, DateTime date, String formattedValue, int32_t rank);

    String leaderboardID() const override { return m_LeaderboardID; }
    void SetLeaderboardID(const String& id) override { m_LeaderboardID = id; }
    int64_t value() const override { return m_Value; }
    void SetValue(int64_t value) override { m_Value = value; }
    // Not part of IScore: the player, date, text and rank can be read only through a Score.
    String userID() const { return m_UserID; }
    DateTime date() const { return m_Date; }
    String formattedValue() const { return m_FormattedValue; }
    int32_t rank() const { return m_Rank; }
    String ToString() const override;

private:
    String m_LeaderboardID;
    int64_t m_Value;
    String m_UserID;
    DateTime m_Date;
    String m_FormattedValue;
    int32_t m_Rank;
};

/// Says which scores are wanted, and holds them once the platform's LoadScores has answered.
class Leaderboard : public ScriptObject, public ILeaderboard {
public:
    static void Describe(Description<Leaderboard>& type);

    String id() const override { return m_ID; }
    UserScope userScope() const override { return m_UserScope; }
    Range range() const override { return m_Range; }
    TimeScope timeScope() const override { return m_TimeScope; }
    const Array<String>& GetUserFilter() const { return m_UserIDs; }
    void SetId(const String& id) override { m_ID = id; }
    void SetUserScope(UserScope scope) override { m_UserScope = scope; }
    void SetRange(Range range) override { m_Range = range; }
    void SetTimeScope(TimeScope scope) override { m_TimeScope = scope; }
    // Absent from ILeaderboard, so a caller needs a Leaderboard to set it. A filter with entries
    // makes GcLeaderboard::LoadScores leave out the range and user scope.
    void SetUserFilter(Array<String> userIDs) { m_UserIDs = std::move(userIDs); }

    const Array<Ref<IScore>>& scores() const { return m_Scores; }
    Ref<IScore> localUserScore() const { return m_LocalUserScore; }
    uint32_t maxRange() const { return m_MaxRange; }
    String title() const { return m_Title; }
    // Replaces the whole list, so a second answer doesn't add to the first.
    void SetScores(Array<Ref<IScore>> scores) { m_Scores = std::move(scores); }
    void SetLocalUserScore(const Ref<IScore>& score) { m_LocalUserScore = score; }
    void SetMaxRange(uint32_t maxRange) { m_MaxRange = maxRange; }
    void SetTitle(const String& title) { m_Title = title; }

    String ToString() const override;

private:
    static constexpr const char* kNoName = "Invalid";

    String m_ID = kNoName;
    UserScope m_UserScope = UserScope::Global;
    // An untouched board asks for ranks 1 to 10.
    Range m_Range = {.from = 1, .count = 10};
    TimeScope m_TimeScope = TimeScope::AllTime;
    Array<String> m_UserIDs;

    bool m_Loading = false; ///< never set: GameCenterPlatform::GetLoading tells
    Array<Ref<IScore>> m_Scores;
    // Present from the start, so that localUserScore() isn't null on a new board; its leaderboard
    // ID is "Invalid" and its rank -1.
    Ref<IScore> m_LocalUserScore = New<Score>(kNoName, 0);
    uint32_t m_MaxRange = 0;
    String m_Title = kNoName;
};

} // namespace UlmarEngine::SocialPlatforms::Impl
