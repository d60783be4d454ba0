/*
 * Builds player profiles, writes them as text and registers the profile classes, with LocalUser
 * based on UserProfile.
 */
#include "ScriptApi/Social/UserProfile.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine::SocialPlatforms::Impl {

void UserProfile::Describe(Description<UserProfile>& type) {
    type.Class<ScriptObject>("UlmarEngine.SocialPlatforms.Impl.UserProfile");
}
void LocalUser::Describe(Description<LocalUser>& type) {
    type.Class<UserProfile>("UlmarEngine.SocialPlatforms.Impl.LocalUser");
}

constexpr int32_t kDefaultImageSize = 32;
// Uses the full constructor, so a new profile is offline, is no friend, and has ID "0" and a fresh
// 32 by 32 image.
UserProfile::UserProfile()
    : UserProfile("Uninitialized", kDefaultID, false, UserState::Offline,
                  New<Texture2D>(kDefaultImageSize, kDefaultImageSize)) {}

UserProfile::UserProfile(String name, String id, bool isFriend, UserState state, Ref<Texture2D> image)
    : m_UserName(std::move(name)),
      m_ID(std::move(id)),
      m_IsFriend(isFriend),
      m_State(state),
      m_Image(std::move(image)) {}

// The ID comes before the name, and the image is left out.
String UserProfile::ToString() const { return Format("{0} - {1} - {2} - {3}", m_ID, m_UserName, m_IsFriend, m_State); }

} // namespace UlmarEngine::SocialPlatforms::Impl
