// Cloth from a packed level, in the real player.
#include "Packer/Authoring.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Shader.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

namespace {
// The pixel offsets 52 and 50 in the test below hold for this size.
constexpr int kSize = 256;

/// A red sheet, 4 m square, that hangs from a yard on a body and faces the camera.
void BuildSail(const Ref<Transform>& scene, Vector3 wind, float tearFactor) {
    // The background is pure blue and the canvas pure red, which is what ShowsSail relies on.
    AddComponent(Place(scene, "Eye", {0, 0, -8}), "Camera",
                 {{"m_BackGroundColor", Color(0, 0, 1, 1)}, {"m_ClearFlags", 2}});
    AddComponent(Place(scene, "Sun"), "Light", {{"m_Type", 1}});
    Ref<Transform> sail = Place(scene, "Sail");
    sail->SetLocalScale({0.4f, 0.4f, 0.4f});
    // This stands the level plane up, so its edges reach y = 2 and -2, where the yard and the boom
    // overlap them.
    sail->SetEulerAngles({-90, 0, 0});
    Ref<Transform> yard = Place(scene, "Yard", {0, 2, 0});
    PackedObject top = AddComponent(yard, "BoxCollider", {{"m_Size", Vector3(5, 0.1f, 0.1f)}});
    AddComponent(yard, "Rigidbody", {{"m_IsKinematic", true}});
    PackedObject foot =
        AddComponent(Place(scene, "Boom", {0, -2, 0}), "BoxCollider", {{"m_Size", Vector3(5, 0.1f, 0.1f)}});

    AddComponent(sail, "InteractiveCloth",
                 {{"m_Mesh", GetBuiltin("Mesh", "Plane.fbx")},
                  {"m_StretchingStiffness", 0.5f},
                  {"m_Damping", 0.3f},
                  {"m_ExternalAcceleration", wind},
                  {"m_RandomAcceleration", Vector3(5, 5, 5)},
                  {"m_TearFactor", tearFactor},
                  {"m_AttachedColliders", {{top, false, false}, {foot, false, false}}}});
    Ref<Material> canvas = New<Material>(Shader::Find("Diffuse"));
    canvas->SetColor("_Color", Color(1, 0, 0, 1));
    AddComponent(sail, "ClothRenderer", {{"m_Materials", std::vector{canvas}}});
}

// This byte holds blue, which the background has and the sail has not. Testing for its absence
// rather than for red counts a dimly lit sail as well.
bool ShowsSail(PackedGame& game, int x, int y) { return (game.GetPixel(x, y) & 0xFF0000) == 0; }

void SavePicture(PackedGame& game, const std::string& name) {
    // Unless SAVE_PICTURES names a folder, getenv returns null and nothing is written.
    if (const char* folder = getenv("SAVE_PICTURES")) game.GetScreen().SavePNG((folder + ("/" + name)).c_str());
}
} // namespace

TEST(ClothPicture, ASailFillsInABreezeAndTearsInAStorm) {
    for (int api : {2, 3}) {
        PackedGame game({{"Breeze",
                          [](auto& scene) {
                              BuildSail(scene, {40, 0, 30}, 0);
                          }},
                         {"Storm",
                          [](auto& scene) {
                              BuildSail(scene, {40, 0, 60}, 0.3f);
                          }}},
                        {.api = api, .width = kSize, .height = kSize});
        const int middle = kSize / 2;
        // The flat sail reaches from x = -2 to 2, and this point lies just within its left edge,
        // so it shows canvas after two frames and background once the sail has filled.
        const int leftEdge = middle - 52;
        game.RunFrames(2);
        EXPECT_TRUE(ShowsSail(game, leftEdge, middle));
        game.RunFrames(60);
        SavePicture(game, "Breeze.png");
        EXPECT_TRUE(ShowsSail(game, middle, middle));
        // y counts upwards, so this point is just below the yard.
        EXPECT_TRUE(ShowsSail(game, middle, middle + 50)) << "it still hangs on the yard";
        EXPECT_FALSE(ShowsSail(game, leftEdge, middle)) << "the wind fills it, and draws its edges in";

        game.LoadLevel("Storm");
        game.RunFrames(25);
        SavePicture(game, "Storm.png");
        game.RunFrames(100);
        // By now 125 frames of storm have passed, and the background must show through where the
        // canvas was.
        EXPECT_FALSE(ShowsSail(game, middle, middle));
    }
}
