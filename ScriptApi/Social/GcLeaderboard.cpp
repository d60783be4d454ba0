/*
 * Asks the engine for a board's scores and takes in the answer. LoadScores reads the request from
 * the shared Impl::Leaderboard and starts the native load; the engine then calls the setters
 * registered in Describe, which write into that same board.
 */
#include "ScriptApi/Social/GcLeaderboard.h"

namespace UlmarEngine::SocialPlatforms::GameCenter {
namespace {
Native<void(ScriptObject*, const String& category, int32_t from, int32_t count, int32_t userScope, int32_t timeScope)>
    loadScores{"UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::Internal_LoadScores"};
Native<void(ScriptObject*, const String& category, int32_t timeScope, const Array<String>& userIDs)>
    loadScoresWithUsers{"UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::Internal_LoadScoresWithUsers"};
Native<bool(const ScriptObject*)> loading{"UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::Loading"};
Native<void(ScriptObject*)> dispose{"UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::Dispose"};
} // namespace

void GcLeaderboard::Describe(Description<GcLeaderboard>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard");
    // The engine looks the methods up by these strings, so a string may change only together with
    // the engine's side.
    type.Method("SetScores", &GcLeaderboard::SetScores);
    type.Method("SetLocalScore", &GcLeaderboard::SetLocalScore);
    type.Method("SetMaxRange", &GcLeaderboard::SetMaxRange);
    type.Method("SetTitle", &GcLeaderboard::SetTitle);
}

GcLeaderboard::~GcLeaderboard() {
    if (dispose) dispose(this);
}

void GcLeaderboard::LoadScores() {
    const Impl::Leaderboard& board = *m_GenericLeaderboard;
    const auto timeScope = int32_t(board.timeScope());
    // A user filter replaces the range and the user scope: with two IDs in it, only those, the
    // board ID and the time scope are sent. An untouched board sends from 1, count 10.
    if (board.GetUserFilter().empty())
        loadScores(this, board.id(), board.range().from, board.range().count, int32_t(board.userScope()), timeScope);
    else
        loadScoresWithUsers(this, board.id(), timeScope, board.GetUserFilter());
}

bool GcLeaderboard::Loading() const { return loading(this); }

void GcLeaderboard::SetScores(const Array<GcScoreData>& scoreDatas) {
    m_GenericLeaderboard->SetScores(ToScores(scoreDatas));
}

} // namespace UlmarEngine::SocialPlatforms::GameCenter
