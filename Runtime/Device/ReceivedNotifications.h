#pragma once
#include "Platform/App/Property.h"
#include <string>
#include <vector>

// What the shell learnt about notifications. They stay for the life of the process. Main thread.

/// Sent to this device by the game's server.
struct RemoteNotificationData {
    std::string alertBody;
    bool hasAction = true;
    int applicationIconBadgeNumber = 0;
    std::string soundName;
    App::Property::Dictionary userInfo; // what else the server sent
};

void StoreLocalNotification(const App::Property& notification);
void StoreRemoteNotification(const App::Property& payload); // as it came: nobody checked it
void StoreDeviceToken(const App::Property::Data& token);
void StoreRegistrationError(const std::string& description); // empty when nobody knows

const std::vector<App::Property>& GetLocalNotifications();
const std::vector<RemoteNotificationData>& GetRemoteNotifications();
const App::Property::Data& GetDeviceToken();
const std::string& GetRegistrationError();

// Calendars have a number in scripts and a name in notifications.
std::string_view GetCalendarIdentifier(int number); // "" for an unknown one
int GetCalendarNumber(std::string_view identifier); // -1 for an unknown one
