#pragma once
#include "Platform/App/Property.h"
#include <string>
#include <vector>

// Notifications that the shell has received, kept for the life of the process. Main thread only.

/// Sent to this device by the game's server.
struct RemoteNotificationData {
    std::string alertBody;
    bool hasAction = true;
    int applicationIconBadgeNumber = 0;
    std::string soundName;
    App::Property::Dictionary userInfo; // everything else that the server sent
};

void StoreLocalNotification(const App::Property& notification);
void StoreRemoteNotification(const App::Property& payload); // the server's data, unchecked
void StoreDeviceToken(const App::Property::Data& token);
void StoreRegistrationError(const std::string& description); // empty if unknown

const std::vector<App::Property>& GetLocalNotifications();
const std::vector<RemoteNotificationData>& GetRemoteNotifications();
const App::Property::Data& GetDeviceToken();
const std::string& GetRegistrationError();

// Calendars have a number in scripts and a name in notifications.
std::string_view GetCalendarIdentifier(int number); // "" for an unknown one
int GetCalendarNumber(std::string_view identifier); // -1 for an unknown one
