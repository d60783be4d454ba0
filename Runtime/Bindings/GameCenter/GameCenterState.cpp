#include "Runtime/Bindings/GameCenter/GameCenterState.h"
#include "Runtime/Bindings/GameCenter/BindGameCenter.h"
#include "Runtime/Core/StartupShutdown.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include <ctime>

namespace Api = UlmarEngine;

static std::shared_ptr<GameCenterState> s_State;
const std::shared_ptr<GameCenterState>& GetGameCenterState() { return s_State; }

void CallGameCenterPlatform(const char* method, std::vector<Script::Value> arguments) {
    ScriptingInvocation call("UlmarEngine.SocialPlatforms.GameCenter.GameCenterPlatform", method);
    for (Script::Value& argument : arguments) call.Push(std::move(argument));
    call.InvokeDiscardingException();
}

void QueueGameCenterCallback(const char* method, std::vector<Script::Value> arguments) {
    s_State->callbacks.push_back({method, std::move(arguments)});
}

void DeliverGameCenterCallback() {
    if (!s_State || s_State->callbacks.empty()) return;
    GameCenterState::Callback callback = std::move(s_State->callbacks.front()); // the script may queue more
    s_State->callbacks.pop_front();
    CallGameCenterPlatform(callback.method, std::move(callback.arguments));
}

Script::Ref<Api::Texture2D> MakeGameCenterPicture(const App::GameCenter::Picture& picture) {
    constexpr int32_t kBlankSize = 76;
    try {
        auto texture = Script::New<Api::Texture2D>(kBlankSize, kBlankSize, Api::TextureFormat::ARGB32, false);
        if (!picture.empty()) texture->LoadImage(Script::Array<uint8_t>(picture.begin(), picture.end()));
        return texture;
    } catch (const Script::NotImplementedException&) { return nullptr; } // this engine has no textures
}

std::string DescribeDate(double seconds) {
    const time_t time = FloatToInt<time_t>(seconds);
    tm date;
    char text[64];
    return gmtime_r(&time, &date) && strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S +0000", &date) ? text : "";
}

void BindGameCenter() {
    s_State = std::make_shared<GameCenterState>();
    RegisterStartupShutdownCallbacks(nullptr, [] { s_State.reset(); });
    gPlayerLoopCallbacks.deliverGameCenterCallback = DeliverGameCenterCallback;
    BindNatives(BindGameCenterPlayerNatives);
    BindNatives(BindGameCenterAchievementNatives);
    BindNatives(BindGameCenterLeaderboardNatives);
}
