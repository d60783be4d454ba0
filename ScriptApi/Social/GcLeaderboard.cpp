#include "ScriptApi/Social/GcLeaderboard.h"

#define LEADERBOARD "UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard"

namespace UlmarEngine::SocialPlatforms::GameCenter {
namespace {
Native<void(ScriptObject*, const String&, int32_t, int32_t, int32_t, int32_t)> loadScores{LEADERBOARD
                                                                                          "::Internal_LoadScores"};
Native<void(ScriptObject*, const String&, int32_t, const Array<String>&)> loadScoresWithUsers{
    LEADERBOARD "::Internal_LoadScoresWithUsers"};
Native<bool(const ScriptObject*)> loading{LEADERBOARD "::Loading"};
Native<void(ScriptObject*)> dispose{LEADERBOARD "::Dispose"};
} // namespace

void GcLeaderboard::Describe(Description<GcLeaderboard>& type) {
    type.Class<ScriptObject>(LEADERBOARD);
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
