#include "Runtime/Bindings/GameCenter/BindGameCenter.h"
#include "ScriptApi/Social/GameCenterPlatform.h"
#include "ScriptApi/Social/GcLeaderboard.h"

void BindSocial() {
    using namespace UlmarEngine::SocialPlatforms::GameCenter;
    Script::RegisterTypes<GameCenterPlatform, GcLeaderboard>();
}
