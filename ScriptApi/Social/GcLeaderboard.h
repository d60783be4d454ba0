#pragma once
#include "ScriptApi/Social/GameCenterData.h"

namespace UlmarEngine::SocialPlatforms::GameCenter {

/// One request for the scores of a Leaderboard. The engine fills the board through its methods, which it finds by name.
class GcLeaderboard : public ScriptObject {
public:
    static void Describe(Description<GcLeaderboard>& type);
    explicit GcLeaderboard(Ref<Impl::Leaderboard> board) : m_GenericLeaderboard(std::move(board)) {}
    ~GcLeaderboard() override;

    void LoadScores();
    bool Loading() const;
    bool Contains(const AnyRef& board) const { return m_GenericLeaderboard == board; }

private:
    void SetScores(const Array<GcScoreData>& scoreDatas);
    void SetLocalScore(const GcScoreData& scoreData) { m_GenericLeaderboard->SetLocalUserScore(scoreData.ToScore()); }
    void SetMaxRange(uint32_t maxRange) { m_GenericLeaderboard->SetMaxRange(maxRange); }
    void SetTitle(const String& title) { m_GenericLeaderboard->SetTitle(title); }

    const Ref<Impl::Leaderboard> m_GenericLeaderboard;
};

} // namespace UlmarEngine::SocialPlatforms::GameCenter
