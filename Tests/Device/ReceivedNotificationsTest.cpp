#include "Runtime/Device/ReceivedNotifications.h"
#include "Tests/Device/World.h"

using App::Property;
using Dictionary = Property::Dictionary;

static const RemoteNotificationData& Receive(Property payload) {
    StoreRemoteNotification(payload);
    return GetRemoteNotifications().back();
}

TEST(ReceivedNotifications, UnpacksThePayload) {
    const RemoteNotificationData& plain =
        Receive({Dictionary{{"aps", {Dictionary{{"alert", {std::string("Hungry!")}}, {"badge", {int64_t(3)}}}}}}});
    EXPECT_EQ(plain.alertBody, "Hungry!");
    EXPECT_EQ(plain.applicationIconBadgeNumber, 3);
    EXPECT_TRUE(plain.hasAction && plain.userInfo.empty());

    const Property alert = {Dictionary{{"body", {std::string("Come back")}}, {"show-view", {false}}}};
    const RemoteNotificationData& rich = Receive({Dictionary{
        {"aps", {Dictionary{{"alert", alert}, {"sound", {std::string("moo")}}}}}, {"level", {int64_t(7)}}}});
    EXPECT_EQ(rich.alertBody, "Come back");
    EXPECT_FALSE(rich.hasAction);
    EXPECT_EQ(rich.soundName, "moo");
    EXPECT_EQ(rich.userInfo, (Dictionary{{"level", {int64_t(7)}}}));
}

TEST(ReceivedNotifications, EntriesOfTheWrongTypeCountAsMissing) {
    const Property number = {int64_t(1)}, list = {Property::Array{number}};
    for (const Property& wrong : {number, list, Property(), Property{std::string("text")}}) {
        const RemoteNotificationData& data = Receive({Dictionary{{"aps", wrong}}});
        EXPECT_EQ(data.alertBody + data.soundName, "");
        EXPECT_TRUE(data.hasAction);
    }
    const RemoteNotificationData& data =
        Receive({Dictionary{{"aps", {Dictionary{{"alert", number}, {"badge", list}, {"sound", list}}}}}});
    EXPECT_EQ(data.alertBody + data.soundName, "");
    EXPECT_EQ(data.applicationIconBadgeNumber, 0);
    EXPECT_TRUE(Receive(list).userInfo.empty());
}

TEST(ReceivedNotifications, RemembersTheLastRegistration) {
    StoreRegistrationError("");
    EXPECT_EQ(GetRegistrationError(), "unknown error");
    StoreDeviceToken({1, 2});
    StoreDeviceToken({3});
    EXPECT_EQ(GetDeviceToken(), Property::Data{3});
}

TEST(ReceivedNotifications, OldSystemsKnowFewerCalendars) {
    App::SteppedMachine machine;
    EXPECT_EQ(GetCalendarIdentifier(10), "NSISO8601Calendar");
    EXPECT_EQ(GetCalendarNumber("NSHebrewCalendar"), 3);
    machine.device.interfaceVersion = "3.2";
    EXPECT_EQ(GetCalendarIdentifier(7), "");
    EXPECT_EQ(GetCalendarNumber("NSISO8601Calendar"), -1);
}
