/*
 * Stores what is known of players. UserProfile keeps the name, ID, friendship, state and image;
 * LocalUser adds the authenticated and underage flags and the friends, and starts from
 * UserProfile's default values because it declares no constructor. The setters change only the
 * stored fields and tell no service.
 */
#pragma once
#include "ScriptApi/Social/SocialInterfaces.h"

namespace UlmarEngine::SocialPlatforms::Impl {

/// A player of the service.
class UserProfile : public ScriptObject, public virtual IUserProfile {
public:
    static constexpr const char* kDefaultID = "0"; ///< the ID of an unknown player
    static void Describe(Description<UserProfile>& type);
    UserProfile();
    UserProfile(String name, String id, bool isFriend, UserState state, Ref<Texture2D> image);

    String userName() const override { return m_UserName; }
    String id() const override { return m_ID; }
    // Given at construction: there is no setter for this or for the state.
    bool isFriend() const override { return m_IsFriend; }
    UserState state() const override { return m_State; }
    Ref<Texture2D> image() const { return m_Image; }
    String ToString() const override;

    void SetUserName(const String& name) { m_UserName = name; }
    void SetUserID(const String& id) { m_ID = id; }
    void SetImage(const Ref<Texture2D>& image) { m_Image = image; }

private:
    String m_UserName, m_ID;
    bool m_IsFriend;
    UserState m_State;
    Ref<Texture2D> m_Image;
};

/// The player at this device.
class LocalUser : public UserProfile, public ILocalUser {
public:
    static void Describe(Description<LocalUser>& type);

    bool authenticated() const override { return m_Authenticated; }
    bool underage() const { return m_Underage; }
    const Array<Ref<IUserProfile>>& friends() const { return m_Friends; }

    // Takes the list by value and moves it in, replacing the former friends.
    void SetFriends(Array<Ref<IUserProfile>> friends) { m_Friends = std::move(friends); }
    void SetAuthenticated(bool authenticated) { m_Authenticated = authenticated; }
    void SetUnderage(bool underage) { m_Underage = underage; }

private:
    Array<Ref<IUserProfile>> m_Friends;
    // Both are false until set, so a new local user counts as not authenticated.
    bool m_Authenticated = false, m_Underage = false;
};

} // namespace UlmarEngine::SocialPlatforms::Impl
