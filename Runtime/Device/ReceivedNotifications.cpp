#include "Runtime/Device/ReceivedNotifications.h"
#include "Platform/App/Device.h"
#include <algorithm>
#include <limits>

using App::Property;

static std::vector<Property> s_Local;
static std::vector<RemoteNotificationData> s_Remote;
static Property::Data s_DeviceToken;
static std::string s_RegistrationError;

const std::vector<Property>& GetLocalNotifications() { return s_Local; }
const std::vector<RemoteNotificationData>& GetRemoteNotifications() { return s_Remote; }
const Property::Data& GetDeviceToken() { return s_DeviceToken; }
const std::string& GetRegistrationError() { return s_RegistrationError; }

void StoreLocalNotification(const Property& notification) { s_Local.push_back(notification); }

void StoreRemoteNotification(const Property& payload) {
    const Property& system = payload["aps"]; // entries of the wrong type count as missing
    const Property& alert = system["alert"];
    RemoteNotificationData& data = s_Remote.emplace_back();
    data.alertBody = alert.As<std::string>() ? alert.ToText() : alert["body"].ToText();
    data.hasAction = alert["show-view"].ToBool(true);
    data.applicationIconBadgeNumber = int(
        std::clamp<int64_t>(system["badge"].ToInt(), std::numeric_limits<int>::min(), std::numeric_limits<int>::max()));
    data.soundName = system["sound"].ToText();
    if (const auto* entries = payload.As<Property::Dictionary>()) data.userInfo = *entries;
    data.userInfo.erase("aps");
}

void StoreDeviceToken(const Property::Data& token) { s_DeviceToken = token; }
void StoreRegistrationError(const std::string& description) {
    s_RegistrationError = description.empty() ? "unknown error" : description;
}

static constexpr std::string_view kCalendars[] = {
    "NSGregorianCalendar", "NSBuddhistCalendar",     "NSChineseCalendar",  "NSHebrewCalendar",
    "NSIslamicCalendar",   "NSIslamicCivilCalendar", "NSJapaneseCalendar", "NSRepublicOfChinaCalendar",
    "NSPersianCalendar",   "NSIndianCalendar",       "NSISO8601Calendar",
};

static int GetCalendarCount() {
    constexpr int kCountBeforeVersion4 = 7;
    const bool hasAll = App::IsVersionAtLeast(App::GetDevice().interfaceVersion, "4.0");
    return hasAll ? int(std::size(kCalendars)) : kCountBeforeVersion4;
}

std::string_view GetCalendarIdentifier(int number) {
    return number >= 0 && number < GetCalendarCount() ? kCalendars[number] : "";
}
int GetCalendarNumber(std::string_view identifier) {
    const auto end = kCalendars + GetCalendarCount(), found = std::find(kCalendars, end, identifier);
    return found == end ? -1 : int(found - kCalendars);
}
