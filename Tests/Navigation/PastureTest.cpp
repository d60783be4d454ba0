// The island's sheep, without a camera.
#include "Samples/Levels/Island/Pasture.h"
#include "Samples/Scripts/SampleScripts.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>
#include <map>

TEST(Pasture, SheepTakeTheGateWhileItIsOpenAndTheOtherWaysWhileItIsShut) {
    PackedGame game({{"Pasture", [](auto& scene) { AddPasture(scene, MakeLandscape(scene)); }}},
                    {.registerScripts = RegisterSampleScripts});
    const Ref<Transform> pasture = GameObject::Find("Pasture")->transform(),
                         gate = GameObject::Find("Gate")->transform();
    std::map<int, float> lastZ;
    std::map<int, int> crossings;
    int throughCreep = 0, throughGate = 0, roundTheEnd = 0;
    for (int frame = 0; frame < 3000; ++frame) {
        // 3000 frames of 0.04 seconds are two minutes of game time.
        game.RunFrames(1, 0.04);
        for (int i = 0; i < pasture->childCount(); ++i) {
            if (pasture->GetChild(i)->name() != "Sheep") continue;
            const Vector3 at = pasture->GetChild(i)->position();
            ASSERT_NEAR(at.y, std::max(kMeadowHeight, IslandHeight(at.x, at.z)), 0.1f);
            // The product is negative only when the sheep has changed sides of z = 0 since the
            // last frame. A sheep seen for the first time has a stored 0, so its starting place
            // doesn't count as a crossing.
            if (std::exchange(lastZ[i], at.z) * at.z >= 0) continue;
            ++crossings[i];
            const bool isInGateway = at.x > 0 && at.x < 5;
            ++(isInGateway ? throughGate : at.x < 0 ? throughCreep : roundTheEnd);
            // The gate is shut while its rotation is the identity, so a crossing between x = 0 and
            // x = 5 fails then.
            ASSERT_FALSE(isInGateway && gate->localRotation() == Quaternion::identity()) << frame;
        }
    }
    EXPECT_GT(throughCreep, 3);
    EXPECT_GT(throughGate, 3);
    EXPECT_GT(roundTheEnd, 3);
    // A sheep that never crossed gets a count of 0 here, and fails.
    for (const auto& [sheep, z] : lastZ) EXPECT_GE(crossings[sheep], 6) << "sheep " << sheep << " is stuck";
}
