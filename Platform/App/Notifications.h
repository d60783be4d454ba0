#pragma once
#include "Platform/App/Property.h"
#include <functional>

namespace App {
// Messages by name to all who observe them, inside the process. Main thread only.

struct Notification {
    std::string_view name;
    const void* sender;
    const Property& info;
};
using NotificationHandler = std::function<void(const Notification&)>;

/// Handlers are called in the order in which they were added. They may add and remove observers.
void Observe(std::string_view name, const void* observer, NotificationHandler handler);
void StopObserving(const void* observer, std::string_view name = {}); // all names when none is given
void PostNotification(std::string_view name, const void* sender = nullptr, const Property& info = {});

// Notifications that the platform posts.
inline constexpr std::string_view kDidFinishLaunching = "ApplicationDidFinishLaunching";
inline constexpr std::string_view kDidBecomeActive = "ApplicationDidBecomeActive";
inline constexpr std::string_view kWillResignActive = "ApplicationWillResignActive";
inline constexpr std::string_view kDidEnterBackground = "ApplicationDidEnterBackground";
inline constexpr std::string_view kWillEnterForeground = "ApplicationWillEnterForeground";
inline constexpr std::string_view kWillTerminate = "ApplicationWillTerminate";
inline constexpr std::string_view kDidReceiveMemoryWarning = "ApplicationDidReceiveMemoryWarning";
inline constexpr std::string_view kSignificantTimeChange = "ApplicationSignificantTimeChange";
inline constexpr std::string_view kWillChangeStatusBarFrame = "ApplicationWillChangeStatusBarFrame";
inline constexpr std::string_view kWillChangeStatusBarOrientation = "ApplicationWillChangeStatusBarOrientation";
inline constexpr std::string_view kScreenDidConnect = "ScreenDidConnect"; // the sender is the Screen
inline constexpr std::string_view kScreenDidDisconnect = "ScreenDidDisconnect";
inline constexpr std::string_view kAudioRouteChanged = "AudioRouteChanged"; // a sound device went away
inline constexpr std::string_view kKeyboardDidShow = "KeyboardDidShow";     // its place is GetKeyboardFrame()
inline constexpr std::string_view kKeyboardWillHide = "KeyboardWillHide";
inline constexpr std::string_view kKeyboardDidChangeFrame = "KeyboardDidChangeFrame";
} // namespace App
