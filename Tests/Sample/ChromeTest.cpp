/*
 * Plays two frames of a hall with a chrome ball in slanting sunlight and compares two pixels to
 * see whether the ball casts a shadow.
 */
#include "Samples/Workshop/Lights.h"
#include "Samples/Workshop/Props.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

static void MakeHall(const Ref<Transform>& scene) {
    PlaceCamera(scene, {0, 9, -9}, {});
    AddSunlight(PlaceAimed(scene, "Sun", {-1, 1, 0}, {}), Color::white(), 0.5f);
    PlaceBox(scene, "Floor", {0, -0.5f, 0}, {20, 1, 20}, MakePaint(Color::white()));
    // The ball lies on the line from the origin to the sun, so its shadow falls around the origin.
    PlaceBall(scene, "Ball", {-3, 3, 0}, 1, MakeMaterial("Chrome"));
}

static int CheckShadow() {
    PackedGame game({{"Hall", MakeHall}});
    game.RunFrames(2);
    const auto getRed = [&](int x) { return game.GetPixel(x, 32) & 0xFF; };
    // Zero means success, as an exit code: the shaded pixel must have less than half the red of
    // the lit one.
    return !(getRed(32) < getRed(52) / 2);
}

// In a child process, like the other tests here, which fork.
TEST(ChromeBall, CastsAShadow) { EXPECT_EXIT(exit(CheckShadow()), testing::ExitedWithCode(0), ""); }
