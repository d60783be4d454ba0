#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Core/Files/StandardFolders.h"
#include "Runtime/Player/UserAuthorization.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "Runtime/Serialize/File/SerializedFileFormat.h"
#include "Runtime/System/SystemLanguage.h"
#include "Runtime/System/SystemQueries.h"
#include "ScriptApi/Services/Application.h"

using Script::String;

static void SetLogCallbackDefined(bool defined, bool threaded) {
    SetScriptLogCallback(defined ? InvokeScriptLogCallback : nullptr, threaded);
}

/// Other members of Application are bound with the areas that implement them, such as the player.
void BindApplicationNatives(Script::NativeBinder& binder) {
    // Games choose their phone version by this platform.
    constexpr auto kPlatform = int32_t(UlmarEngine::RuntimePlatform::IPhonePlayer);
    binder.Bind(
        "UlmarEngine.Application::get_isPlaying", +[] { return true; });
    binder.Bind(
        "UlmarEngine.Application::get_isEditor", +[] { return false; });
    binder.Bind(
        "UlmarEngine.Application::get_isWebPlayer", +[] { return false; });
    binder.Bind(
        "UlmarEngine.Application::get_platform", +[] { return kPlatform; });
    binder.Bind(
        "UlmarEngine.Application::get_ulmarVersion", +[] { return String(SerializedFileFormat::kEngineVersion); });
    binder.Bind(
        "UlmarEngine.Application::get_dataPath", +[] { return String(GetAppDataFolder()); });
    binder.Bind(
        "UlmarEngine.Application::get_persistentDataPath", +[] { return String(GetPersistentDataPath()); });
    binder.Bind(
        "UlmarEngine.Application::OpenURL", +[](const String& url) { OpenURLWithSystem(url.Utf8().c_str()); });
    binder.Bind(
        "UlmarEngine.Application::get_systemLanguage", +[]() -> int32_t { return GetSystemLanguage(); });
    binder.Bind(
        "UlmarEngine.Application::get_internetReachability", +[]() -> int32_t { return GetInternetReachability(); });
    binder.Bind("UlmarEngine.Application::SetLogCallbackDefined", SetLogCallbackDefined);
    binder.Bind(
        "UlmarEngine.Application::ReplyToUserAuthorizationRequest", +[](bool reply, bool remember) {
            ReplyToUserAuthorizationRequest(GetUserAuthorizationState(), reply, remember);
        });
    binder.Bind(
        "UlmarEngine.Application::GetUserAuthorizationRequestMode_Internal",
        +[]() -> int32_t { return GetUserAuthorizationState().requested; });
}
