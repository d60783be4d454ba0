#include "Runtime/Bindings/GameCenter/GameCenterState.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "ScriptApi/Social/GameCenterData.h"

using App::GameCenter;
using Script::ScriptObject;
using Script::String;
using UlmarEngine::GcScoreData;
using Scores = Script::Array<GcScoreData>;

namespace {
GcScoreData ToScript(const GameCenter::Score& from) {
    return {.m_Category = from.category,
            .m_ValueLow = int32_t(from.value),
            .m_ValueHigh = int32_t(from.value >> 32),
            .m_Date = FloatToInt(from.date),
            .m_FormattedValue = from.formattedValue,
            .m_PlayerID = from.playerID,
            .m_Rank = from.rank};
}

Scores ToScript(const GameCenter::Leaderboard& board, const std::string& error) {
    if (!error.empty()) PrintToConsole("Failed to load scores %s\n", error.c_str());
    Scores scores;
    for (const GameCenter::Score& score : board.scores) {
        if (error.empty())
            PrintToConsole("Nr %d: %s - %s - %s\n", scores.Count(), score.playerID.c_str(),
                           score.formattedValue.c_str(), DescribeDate(score.date).c_str());
        scores.Add(ToScript(score));
    }
    return scores;
}

constexpr const char* kAllLeaderboards = "";

void ShowLeaderboard(const std::string& category, int timeScope) {
    if (GetGameCenter() && GetAppRootViewController())
        GetGameCenter()->ShowLeaderboard(*GetAppRootViewController(), category, timeScope);
}

void ReportScore(int64_t score, const String& category) {
    if (!GetGameCenter()) return;
    GetGameCenter()->ReportScore(category.Utf8(), score, OnMainThread([](const std::string& error) {
                                     QueueGameCenterCallback("ScoreCallbackWrapper", {error.empty()});
                                 }));
}

void LoadScores(const String& category) {
    if (!GetGameCenter()) return;
    GameCenter::ScoreRequest request;
    request.category = category.Utf8();
    GetGameCenter()->LoadScores(request,
                                OnMainThread([](const GameCenter::Leaderboard& board, const std::string& error) {
                                    CallGameCenterPlatform("ScoreLoaderCallbackWrapper", {ToScript(board, error)});
                                }));
}

// ---- GcLeaderboard, a script object whose methods take the results

void Fill(ScriptObject* script, const char* method, Script::Value value) {
    if (const Script::Method* found = script->GetType().FindMethod(method))
        CallScriptMethod(script, *found, {&value, 1});
}

void LoadScoresOf(ScriptObject* self, const GameCenter::ScoreRequest& request) {
    if (!GetGameCenter()) return;
    static uint64_t s_LastRequest;
    const uint64_t number = ++s_LastRequest;
    GetGameCenterState()->leaderboards[self] = {number};
    GetGameCenter()->LoadScores(
        request, OnMainThread([self, number](const GameCenter::Leaderboard& board, const std::string& error) {
            auto& leaderboards = GetGameCenterState()->leaderboards;
            const auto mine = leaderboards.find(self);
            // The script may have disposed of the leaderboard, or made a newer request with it.
            if (mine == leaderboards.end() || mine->second.number != number) return;
            mine->second.isLoading = false;
            const Scores scores = ToScript(board, error);
            if (error.empty()) {
                Fill(self, "SetScores", scores);
                if (board.localPlayerScore) Fill(self, "SetLocalScore", ToScript(*board.localPlayerScore));
                Fill(self, "SetMaxRange", board.maxRange);
                Fill(self, "SetTitle", String(board.title));
            }
            QueueGameCenterCallback("LeaderboardCallbackWrapper", {error.empty()});
        }));
}

void LoadRange(ScriptObject* self, const String& category, int32_t from, int32_t count, int32_t playerScope,
               int32_t timeScope) {
    LoadScoresOf(self, {.category = category.Utf8(),
                        .playerIDs = {},
                        .timeScope = timeScope,
                        .playerScope = playerScope,
                        .from = from,
                        .count = count});
}

void LoadWithUsers(ScriptObject* self, const String& category, int32_t timeScope, const Script::Array<String>& users) {
    constexpr int kMostScores = 10;
    std::vector<std::string> ids;
    for (const String& user : users) ids.push_back(user.Utf8());
    LoadScoresOf(
        self, {.category = category.Utf8(), .playerIDs = std::move(ids), .timeScope = timeScope, .count = kMostScores});
}

bool IsLoading(const ScriptObject* self) {
    const auto& leaderboards = GetGameCenterState()->leaderboards;
    const auto found = leaderboards.find(self);
    return found != leaderboards.end() && found->second.isLoading;
}

void Dispose(ScriptObject* self) {
    if (GetGameCenterState()) GetGameCenterState()->leaderboards.erase(self); // a script object may outlive the engine
}
} // namespace

void BindGameCenterLeaderboardNatives(Script::NativeBinder& binder) {
    BindToPlatform(binder, "Internal_ReportScore", ReportScore);
    BindToPlatform(binder, "Internal_LoadScores", LoadScores);
    BindToPlatform(
        binder, "Internal_ShowLeaderboardUI", +[] { ShowLeaderboard(kAllLeaderboards, GameCenter::kAllTime); });
    BindToPlatform(
        binder, "Internal_ShowSpecificLeaderboardUI",
        +[](const String& category, int32_t timeScope) { ShowLeaderboard(category.Utf8(), timeScope); });
    binder.Bind("UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::Internal_LoadScores", LoadRange);
    binder.Bind("UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::Internal_LoadScoresWithUsers", LoadWithUsers);
    binder.Bind("UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::Loading", IsLoading);
    binder.Bind("UlmarEngine.SocialPlatforms.GameCenter.GcLeaderboard::Dispose", Dispose);
}
