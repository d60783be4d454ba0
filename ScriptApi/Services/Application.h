#pragma once
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptApi/Services/SystemLanguage.h"

namespace UlmarEngine {

enum class LogType { Error, Assert, Warning, Log, Exception };

enum class NetworkReachability { NotReachable, ReachableViaCarrierDataNetwork, ReachableViaLocalAreaNetwork };

/// What scripts that run on several platforms compare with.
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

enum class UserAuthorization { WebCam = 1, Microphone = 2 }; ///< both at once is 3

/// The game as a whole.
struct Application {
    static void Describe(Description<Application>& type);

    static void Quit(); ///< when the frame has ended
    static bool isPlaying();
    static bool isEditor();
    static bool isWebPlayer();
    static RuntimePlatform platform();
    static String ulmarVersion();
    static String dataPath();           ///< of the packaged game
    static String persistentDataPath(); ///< for what the game writes; empty when there is no such place

    static String loadedLevelName();
    static bool isLoadingLevel();
    static void LoadLevel(const String& name); ///< in the next frame
    /// By name, or by index when that isn't -1. Null, and an error, for a level that the game doesn't have.
    static Ref<AsyncOperation> LoadLevelAsync(const String& monoLevelName, int32_t index = -1, bool additive = false,
                                              bool mustCompleteNextFrame = false);

    static void OpenURL(const String& url); ///< in the user's browser, or whatever else opens it
    static SystemLanguage systemLanguage();
    static NetworkReachability internetReachability();
    template <class... A> static void ExternalCall(const String&, const A&...) {} ///< for games inside web pages

    /// Hears everything that is logged on the main thread, but not what it logs itself; what the engine reports while
    /// no script runs, when the frame ends. There is one: a new handler takes the old one's place, null removes it.
    using LogCallback = Delegate<void(const String& condition, const String& stackTrace, LogType type)>;
    static void RegisterLogCallback(LogCallback handler);

    static void ReplyToUserAuthorizationRequest(bool reply, bool remember = false);
    static UserAuthorization GetUserAuthorizationRequestMode(); ///< what the user is asked for; 0 for nothing

private:
    static void CallLogCallback(const String& logString, const String& stackTrace, LogType type); ///< for the engine
};

} // namespace UlmarEngine
