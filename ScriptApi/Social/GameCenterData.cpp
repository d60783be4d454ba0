#include "ScriptApi/Social/GameCenterData.h"

namespace UlmarEngine {

void GcUserProfileData::Describe(Description<GcUserProfileData>& type) {
    type.Struct("UlmarEngine.SocialPlatforms.GameCenter.GcUserProfileData");
}
void GcAchievementDescriptionData::Describe(Description<GcAchievementDescriptionData>& type) {
    type.Struct("UlmarEngine.SocialPlatforms.GameCenter.GcAchievementDescriptionData");
}
void GcAchievementData::Describe(Description<GcAchievementData>& type) {
    type.Struct("UlmarEngine.SocialPlatforms.GameCenter.GcAchievementData");
}
void GcScoreData::Describe(Description<GcScoreData>& type) {
    type.Struct("UlmarEngine.SocialPlatforms.GameCenter.GcScoreData");
}

} // namespace UlmarEngine
