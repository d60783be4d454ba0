/*
 * Registers the script names of Score and Leaderboard, builds scores and writes both types out as
 * text.
 */
#include "ScriptApi/Social/Leaderboard.h"
#include "ScriptApi/Social/UserProfile.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::SocialPlatforms::Impl {

void Score::Describe(Description<Score>& type) { type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.Score"); }
void Leaderboard::Describe(Description<Leaderboard>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.Leaderboard");
}

// Fills in what the caller doesn't know: player "0", the current time and rank -1, which can't be
// a real rank since those start at 1.
Score::Score(String leaderboardID, int64_t value)
    : Score(leaderboardID, value, UserProfile::kDefaultID, DateTime::Now(), "", -1) {}

Score::Score(String leaderboardID, int64_t value, String userID, DateTime date, String formattedValue, int32_t rank)
    : m_LeaderboardID(std::move(leaderboardID)),
      m_Value(value),
      m_UserID(std::move(userID)),
      m_Date(date),
      m_FormattedValue(std::move(formattedValue)),
      m_Rank(rank) {}

String Score::ToString() const {
    return Format("Rank: {0}, value: {1}, leaderboard: {2}, player: {3}, date: {4}", m_Rank, m_Value, m_LeaderboardID,
                  m_UserID, m_Date);
}

// The range prints as first rank plus count, so 11+10 means ranks 11 to 20. Scores and filtered
// users appear only as numbers of entries.
String Leaderboard::ToString() const {
    return Format("ID: {0}, title: {1}, loading: {2}, range: {3}+{4}, of: {5}, scores: {6}, users: {7}, time: {8}, "
                  "filtered users: {9}",
                  m_ID, m_Title, m_Loading, m_Range.from, m_Range.count, m_MaxRange, m_Scores.Count(), m_UserScope,
                  m_TimeScope, m_UserIDs.Count());
}

} // namespace UlmarEngine::SocialPlatforms::Impl
