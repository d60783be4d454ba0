#include "Runtime/Bindings/GameCenter/GameCenterState.h"
#include "ScriptApi/Social/GameCenterData.h"

namespace Api = UlmarEngine;

using App::GameCenter;
using Script::String;
using Strings = std::vector<std::string>;

namespace {
// What callbacks with an int take for success.
constexpr int32_t kFailed = 0, kSucceeded = 1;

void Authenticate() {
    if (!GetGameCenter()) return CallGameCenterPlatform("AuthenticateCallbackWrapper", {kFailed});
    if (IsGameCenterAuthenticated()) return CallGameCenterPlatform("AuthenticateCallbackWrapper", {kSucceeded});
    GetGameCenter()->Authenticate(OnMainThread([](const std::string&) {
        if (!IsGameCenterAuthenticated()) return QueueGameCenterCallback("AuthenticateCallbackWrapper", {kFailed});
        GetGameCenter()->LoadPhoto(GetGameCenter()->GetLocalPlayer().id,
                                   OnMainThread([](const GameCenter::Picture& photo, const std::string&) {
                                       GetGameCenterState()->userImage = MakeGameCenterPicture(photo);
                                       QueueGameCenterCallback("AuthenticateCallbackWrapper", {kSucceeded});
                                   }));
    }));
}

String GetLocalPlayer(std::string GameCenter::Player::*field) {
    return GetGameCenter() ? String(GetGameCenter()->GetLocalPlayer().*field) : String("");
}

Script::Ref<Api::Texture2D> GetUserImage() {
    Script::Ref<Api::Texture2D>& image = GetGameCenterState()->userImage;
    if (!IsGameCenterAuthenticated() || !image) image = MakeGameCenterPicture();
    return image;
}

/// The methods of GameCenterPlatform that take a list of players: those for friends differ from those for others.
struct Audience {
    bool areFriends;
    const char *clear, *set, *setImage;
    void (*finish)();
    void (*fail)();
};
constexpr Audience kFriends = {
    .areFriends = true,
    .clear = "ClearFriends",
    .set = "SetFriends",
    .setImage = "SetFriendImage",
    .finish = [] { QueueGameCenterCallback("TriggerFriendsCallbackWrapper", {kSucceeded}); },
    .fail = [] { QueueGameCenterCallback("TriggerFriendsCallbackWrapper", {kFailed}); },
};
constexpr Audience kUsers = {
    .areFriends = false,
    .clear = "ClearUsers",
    .set = "SetUser",
    .setImage = "SetUserImage",
    .finish = [] { QueueGameCenterCallback("TriggerUsersCallbackWrapper"); },
    .fail =
        [] { // empties the list, or the players of the previous request would be the answer
            QueueGameCenterCallback("ClearUsers", {int32_t(0)});
            QueueGameCenterCallback("TriggerUsersCallbackWrapper");
        },
};

void ProcessPlayers(const std::vector<GameCenter::Player>& players, const Audience& to) {
    CallGameCenterPlatform(to.clear, {int32_t(players.size())});
    auto missingPhotos = std::make_shared<size_t>(players.size());
    for (int32_t i = 0; i < int32_t(players.size()); ++i) {
        const GameCenter::Player& player = players[size_t(i)];
        const Api::GcUserProfileData data = {
            .userName = player.alias, .userID = player.id, .isFriend = to.areFriends, .image = nullptr};
        CallGameCenterPlatform(to.set, {data, i});
        GetGameCenter()->LoadPhoto(player.id,
                                   OnMainThread([=, &to](const GameCenter::Picture& photo, const std::string&) {
                                       CallGameCenterPlatform(to.setImage, {MakeGameCenterPicture(photo), i});
                                       if (--*missingPhotos == 0) to.finish();
                                   }));
    }
    if (players.empty()) to.finish();
}

void LoadPlayers(const Strings& ids, const Audience& to) {
    if (ids.empty() || !GetGameCenter()) return to.finish();
    GetGameCenter()->LoadPlayers(
        ids, OnMainThread([&to](const std::vector<GameCenter::Player>& players, const std::string& error) {
            error.empty() ? ProcessPlayers(players, to) : to.fail();
        }));
}

void LoadFriends() {
    if (!IsGameCenterAuthenticated()) return CallGameCenterPlatform("TriggerFriendsCallbackWrapper", {kFailed});
    GetGameCenter()->LoadFriends(OnMainThread([](const Strings& ids, const std::string& error) {
        if (!error.empty()) return kFriends.fail();
        if (ids.empty()) return ProcessPlayers({}, kFriends); // forgets those that were loaded before
        LoadPlayers(ids, kFriends);
    }));
}
} // namespace

void BindGameCenterPlayerNatives(Script::NativeBinder& binder) {
    BindToPlatform(binder, "Internal_Authenticate", Authenticate);
    BindToPlatform(binder, "Internal_Authenticated", IsGameCenterAuthenticated);
    BindToPlatform(
        binder, "Internal_UserName", +[] { return GetLocalPlayer(&GameCenter::Player::alias); });
    BindToPlatform(
        binder, "Internal_UserID", +[] { return GetLocalPlayer(&GameCenter::Player::id); });
    BindToPlatform(
        binder, "Internal_Underage", +[] { return GetGameCenter() && GetGameCenter()->IsUnderage(); });
    BindToPlatform(binder, "Internal_UserImage", GetUserImage);
    BindToPlatform(binder, "Internal_LoadFriends", LoadFriends);
    BindToPlatform(
        binder, "Internal_LoadUsers", +[](const Script::Array<String>& ids) {
            Strings texts;
            for (const String& id : ids) texts.push_back(id.Utf8());
            LoadPlayers(texts, kUsers);
        });
}
