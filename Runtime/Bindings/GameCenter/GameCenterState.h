#pragma once
#include "Platform/App/MainLoop.h"
#include "Platform/App/Services/GameCenter.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include <deque>
#include <map>
#include <memory>

// The engine side of the script class GameCenterPlatform. Everything here runs on the main thread; answers that the
// service gives on other threads are passed over with OnMainThread. Without a service, nobody is authenticated, and
// requests do nothing.

struct GameCenterState {
    struct Callback {
        const char* method;
        std::vector<Script::Value> arguments;
    };
    std::deque<Callback> callbacks; // calls of scripts, of which each frame makes one

    Script::Ref<UlmarEngine::Texture2D> userImage; // the local player's picture; null until it is known
    /// By ID; without a value until the service has sent its list.
    std::optional<std::map<std::string, App::GameCenter::Achievement>> achievements;
    bool showsCompletionBanner = false;

    struct LeaderboardRequest {
        uint64_t number;
        bool isLoading = true;
    };
    std::map<const Script::ScriptObject*, LeaderboardRequest> leaderboards; // each GcLeaderboard's latest request
};
const std::shared_ptr<GameCenterState>& GetGameCenterState(); // null before the engine starts and after it ends

inline App::GameCenter* GetGameCenter() { return App::GameCenter::installed; }
inline bool IsGameCenterAuthenticated() { return GetGameCenter() && GetGameCenter()->IsAuthenticated(); }

/// Wraps a callback for the service, which may call it on any thread: the function runs on the main thread, or not at
/// all once the engine has ended.
template <class F> auto OnMainThread(F function) {
    std::weak_ptr<GameCenterState> engine = GetGameCenterState();
    return [engine, function = std::move(function)](const auto&... results) {
        App::RunOnMainThread([engine, function, results...] {
            if (!engine.expired()) function(results...);
        });
    };
}

/// Calls a static method of GameCenterPlatform at once.
void CallGameCenterPlatform(const char* method, std::vector<Script::Value> arguments = {});
/// Calls it later: each frame makes one of the queued calls, in order.
void QueueGameCenterCallback(const char* method, std::vector<Script::Value> arguments = {});
void DeliverGameCenterCallback(); // for the player loop, every frame

/// A texture with the picture, or a blank one when there is none. Null in an engine without textures.
Script::Ref<UlmarEngine::Texture2D> MakeGameCenterPicture(const App::GameCenter::Picture& picture = {});

/// Formats seconds since 1970 as date and time, for the log.
std::string DescribeDate(double seconds);

/// Binds a native of GameCenterPlatform.
template <class R, class... A>
void BindToPlatform(Script::NativeBinder& binder, const std::string& method, R (*function)(A...)) {
    binder.Bind(("UlmarEngine.SocialPlatforms.GameCenter.GameCenterPlatform::" + method).c_str(), function);
}
void BindGameCenterPlayerNatives(Script::NativeBinder& binder);
void BindGameCenterAchievementNatives(Script::NativeBinder& binder);
void BindGameCenterLeaderboardNatives(Script::NativeBinder& binder);
