#pragma once
#include "Platform/App/MainLoop.h"
#include "Platform/App/Services/GameCenter.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include <deque>
#include <map>
#include <memory>

// What stands behind the script class GameCenterPlatform. Everything here runs on the main thread: what the service
// answers elsewhere comes over first. Without the service, nobody is authenticated, and requests do nothing.

struct GameCenterState {
    struct Callback {
        const char* method;
        std::vector<Script::Value> arguments;
    };
    std::deque<Callback> callbacks; // for scripts, one a frame

    Script::Ref<UlmarEngine::Texture2D> userImage; // of the local player; null until it is known
    std::optional<std::map<std::string, App::GameCenter::Achievement>> achievements; // as far as they were reported
    bool showsCompletionBanner = false;

    struct LeaderboardRequest {
        uint64_t number;
        bool isLoading = true;
    };
    std::map<const Script::ScriptObject*, LeaderboardRequest> leaderboards; // by their GcLeaderboard
};
const std::shared_ptr<GameCenterState>& GetGameCenterState(); // from the engine's start to its end

inline App::GameCenter* GetGameCenter() { return App::GameCenter::installed; }
inline bool IsGameCenterAuthenticated() { return GetGameCenter() && GetGameCenter()->IsAuthenticated(); }

/// An answer for the service to call on any thread: the function runs on the main one, unless the engine has ended.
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
/// ... or in a frame of its own, after all that were queued before.
void QueueGameCenterCallback(const char* method, std::vector<Script::Value> arguments = {});
void DeliverGameCenterCallback(); // the player, every frame

/// A texture with the picture, or a blank one when there is none. Null in an engine without textures.
Script::Ref<UlmarEngine::Texture2D> MakeGameCenterPicture(const App::GameCenter::Picture& picture = {});

/// For the log: the date and time of a number of seconds since 1970.
std::string DescribeDate(double seconds);

/// Binds a native of GameCenterPlatform.
template <class R, class... A>
void BindToPlatform(Script::NativeBinder& binder, const std::string& method, R (*function)(A...)) {
    binder.Bind(("UlmarEngine.SocialPlatforms.GameCenter.GameCenterPlatform::" + method).c_str(), function);
}
void BindGameCenterPlayerNatives(Script::NativeBinder& binder);
void BindGameCenterAchievementNatives(Script::NativeBinder& binder);
void BindGameCenterLeaderboardNatives(Script::NativeBinder& binder);
