#pragma once
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptApi/Services/SystemLanguage.h"

namespace UlmarEngine {

enum class LogType { Error, Assert, Warning, Log, Exception };

enum class NetworkReachability { NotReachable, ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork };

/// Platforms that scripts can tell apart.
enum class RuntimePlatform {
    OSXEditor = 0,
    OSXPlayer = 1,
    WindowsPlayer = 2,
    OSXWebPlayer = 3,
    WindowsWebPlayer = 5,
    WindowsEditor = 7,
    IPhonePlayer = 8,
    Android = 11,
    MetroPlayerX86 = 18,
    MetroPlayerX64 = 19,
    MetroPlayerARM = 20,
    WP8Player = 21,
    BlackBerryPlayer = 22
};

enum class UserAuthorization { WebCam = 1, Microphone = 2 }; ///< flags, so 3 means both

/// The game as a whole.
struct Application {
    static void Describe(Description<Application>& type);

    static void Quit(); ///< takes effect at the end of the frame
    static bool isPlaying();
    static bool isEditor();
    static bool isWebPlayer();
    static RuntimePlatform platform();
    static String ulmarVersion();
    static String dataPath();           ///< the folder of the packaged game
    static String persistentDataPath(); ///< the folder for files that the game writes; empty if there is none

    static String loadedLevelName();
    static bool isLoadingLevel();
    static void LoadLevel(const String& name); ///< takes effect in the next frame
    /// Loads a level by name, or by index unless that is -1. For an unknown level, reports an error and returns null.
    static Ref<AsyncOperation> LoadLevelAsync(const String& monoLevelName, int32_t index = -1, bool additive = false,
                                              bool mustCompleteNextFrame = false);

    /// Opens it in the user's browser, or in the application that is registered for it.
    static void OpenURL(const String& url);
    static SystemLanguage systemLanguage();
    static NetworkReachability internetReachability();
    template <class... A> static void ExternalCall(const String&, const A&...) {} ///< has an effect only in web pages

    /// The handler gets everything that is logged on the main thread. What it logs itself is dropped, also from the
    /// log. Messages that the engine logs while no script runs arrive at the end of the frame. There is one handler: a
    /// new one replaces the old, and null removes it.
    using LogCallback = Delegate<void(const String& condition, const String& stackTrace, LogType type)>;
    static void RegisterLogCallback(LogCallback handler);

    static void ReplyToUserAuthorizationRequest(bool reply, bool remember = false);
    /// The permissions that the user is being asked for; 0 for none.
    static UserAuthorization GetUserAuthorizationRequestMode();

private:
    /// Called by the engine.
    static void CallLogCallback(const String& logString, const String& stackTrace, LogType type);
};

} // namespace UlmarEngine
