#include "ScriptApi/Services/Application.h"

namespace UlmarEngine {
namespace {
Native<void()> quit{"UlmarEngine.Application::Quit"};
Native<bool()> getIsPlaying{"UlmarEngine.Application::get_isPlaying"};
Native<bool()> getIsEditor{"UlmarEngine.Application::get_isEditor"};
Native<bool()> getIsWebPlayer{"UlmarEngine.Application::get_isWebPlayer"};
Native<int32_t()> getPlatform{"UlmarEngine.Application::get_platform"};
Native<String()> getUlmarVersion{"UlmarEngine.Application::get_ulmarVersion"};
Native<String()> getDataPath{"UlmarEngine.Application::get_dataPath"};
Native<String()> getPersistentDataPath{"UlmarEngine.Application::get_persistentDataPath"};
Native<String()> getLoadedLevelName{"UlmarEngine.Application::get_loadedLevelName"};
Native<bool()> getIsLoadingLevel{"UlmarEngine.Application::get_isLoadingLevel"};
Native<Ref<AsyncOperation>(const String& name, int32_t index, bool additive, bool mustCompleteNextFrame)>
    loadLevelAsync{"UlmarEngine.Application::LoadLevelAsync"};
Native<void(const String& url)> openURL{"UlmarEngine.Application::OpenURL"};
Native<int32_t()> getSystemLanguage{"UlmarEngine.Application::get_systemLanguage"};
Native<int32_t()> getInternetReachability{"UlmarEngine.Application::get_internetReachability"};
Native<void(bool defined, bool threaded)> setLogCallbackDefined{"UlmarEngine.Application::SetLogCallbackDefined"};
Native<void(bool reply, bool remember)> replyToUserAuthorizationRequest{
    "UlmarEngine.Application::ReplyToUserAuthorizationRequest"};
Native<int32_t()> getUserAuthorizationRequestMode{"UlmarEngine.Application::GetUserAuthorizationRequestMode_Internal"};

Application::LogCallback s_LogCallback;
} // namespace

void Application::Describe(Description<Application>& type) {
    type.Struct("UlmarEngine.Application");
    type.Method("CallLogCallback", &Application::CallLogCallback);
    type.ResetStatics([] {
        if (s_LogCallback != nullptr) RegisterLogCallback(nullptr);
    });
}

void Application::Quit() { quit(); }
bool Application::isPlaying() { return getIsPlaying(); }
bool Application::isEditor() { return getIsEditor(); }
bool Application::isWebPlayer() { return getIsWebPlayer(); }
RuntimePlatform Application::platform() { return RuntimePlatform(getPlatform()); }
String Application::ulmarVersion() { return getUlmarVersion(); }
String Application::dataPath() { return getDataPath(); }
String Application::persistentDataPath() { return getPersistentDataPath(); }

String Application::loadedLevelName() { return getLoadedLevelName(); }
bool Application::isLoadingLevel() { return getIsLoadingLevel(); }
void Application::LoadLevel(const String& name) {
    LoadLevelAsync(name, /*index*/ -1, /*additive*/ false, /*mustCompleteNextFrame*/ true);
}
Ref<AsyncOperation> Application::LoadLevelAsync(const String& monoLevelName, int32_t index, bool additive,
                                                bool mustCompleteNextFrame) {
    return loadLevelAsync(monoLevelName, index, additive, mustCompleteNextFrame);
}

void Application::OpenURL(const String& url) { openURL(url); }
SystemLanguage Application::systemLanguage() { return SystemLanguage(getSystemLanguage()); }
NetworkReachability Application::internetReachability() { return NetworkReachability(getInternetReachability()); }

void Application::RegisterLogCallback(LogCallback handler) {
    s_LogCallback = std::move(handler);
    setLogCallbackDefined(s_LogCallback != nullptr, false);
}
void Application::CallLogCallback(const String& logString, const String& stackTrace, LogType type) {
    if (s_LogCallback != nullptr) s_LogCallback(logString, stackTrace, type);
}

void Application::ReplyToUserAuthorizationRequest(bool reply, bool remember) {
    replyToUserAuthorizationRequest(reply, remember);
}
UserAuthorization Application::GetUserAuthorizationRequestMode() {
    return UserAuthorization(getUserAuthorizationRequestMode());
}

} // namespace UlmarEngine
