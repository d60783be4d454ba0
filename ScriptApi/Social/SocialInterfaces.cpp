/*
 * Registers the three enums of the social interfaces, giving each a full type name and a name for
 * each value.
 */
#include "ScriptApi/Social/SocialInterfaces.h"

namespace UlmarEngine::SocialPlatforms {

// The pairs use the enumerators themselves, so the numbers follow the enum when it changes; a new
// enumerator needs its own pair here.
void Describe(EnumDescription<UserState>& type) {
    using enum UserState;
    type.Enum("UlmarEngine.SocialPlatforms.UserState", {{"Online", Online},
                                                        {"OnlineAndAway", OnlineAndAway},
                                                        {"OnlineAndBusy", OnlineAndBusy},
                                                        {"Offline", Offline},
                                                        {"Playing", Playing}});
}
void Describe(EnumDescription<UserScope>& type) {
    using enum UserScope;
    type.Enum("UlmarEngine.SocialPlatforms.UserScope", {{"Global", Global}, {"FriendsOnly", FriendsOnly}});
}
void Describe(EnumDescription<TimeScope>& type) {
    using enum TimeScope;
    type.Enum("UlmarEngine.SocialPlatforms.TimeScope", {{"Today", Today}, {"Week", Week}, {"AllTime", AllTime}});
}

} // namespace UlmarEngine::SocialPlatforms
