#include "Samples/Workshop/Lights.h"
#include "Samples/Workshop/Props.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

/// Two sails side by side, of which one hangs the other way round. The light comes from behind the viewer.
static void HangSails(const Ref<Transform>& scene) {
    PlaceCamera(scene, {0, 0, -4}, {});
    AddSunlight(PlaceAimed(scene, "Sun", {0, 1, -3}, {}), Color::white(), 0.3f);
    AddPointLight(Place(scene, "Lamp", {0, 0, -3}), Color::white(), 0.3f, 10);
    for (const float side : {-1.f, 1.f}) {
        const Ref<Transform> sail = Place(scene, "Sail", {side / 2, 0, 0});
        sail->SetLocalRotation(Quaternion::Euler(0, 90 + 90 * side, 0));
        AddMesh(sail, GetBuiltin("Mesh", "Quad.fbx"), MakeMaterial("Sail"));
    }
}

static int CompareSails() {
    PackedGame game({{"Sails", HangSails}});
    game.RunFrames(2);
    const int left = int(game.GetPixel(22, 32) & 0xFF), right = int(game.GetPixel(41, 32) & 0xFF);
    return !(left > 150 && std::abs(left - right) < 3);
}

// In a child process, like the other tests here, which fork.
TEST(Sail, IsLitAlikeHoweverItHangs) { EXPECT_EXIT(exit(CompareSails()), testing::ExitedWithCode(0), ""); }
