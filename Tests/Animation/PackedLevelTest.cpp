// Both kinds of animation from files, in the real player.
#include "Packer/Animation/AnimatorAssets.h"
#include "Packer/Animation/LegacyClipBuilder.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

namespace {
using Place3D = Script::Ref<UlmarEngine::Transform>;

const KeyedCurve<Vector3f> kMetreASecond = LinearCurve<Vector3f>({{0, {}}, {100, {100, 0, 0}}});

void MakeRace(const Place3D& scene) {
    const PackedObject legacy = LegacyClipBuilder().Position("", kMetreASecond).Build("Run");
    const PackedObject slow =
        MakeAnimatorClip("Stand", MuscleClipBuilder().Position("", ConstantCurve(Vector3f{9, 0, 0})));
    const PackedObject run = MakeAnimatorClip("Run", MuscleClipBuilder().Position("", kMetreASecond));
    const PackedObject base = MakeController("Base", {.layers = {{.states = {{"Go", Play(slow)}}}}});
    const PackedObject runner = MakeAsset("AnimatorOverrideController", "Runner",
                                          {{"m_Controller", base}, {"m_Clips", {FieldValue{slow, run}}}});
    for (const bool isFixed : {false, true})
        AddComponent(Place(scene, isFixed ? "Legacy physics" : "Legacy"), "Animation",
                     {{"m_Animation", legacy}, {"m_Animations", {legacy}}, {"m_AnimatePhysics", isFixed}});
    int mode = 0;
    for (const char* name : {"Normal", "Physics", "Unscaled"})
        AddComponent(Place(scene, name), "Animator", {{"m_Controller", runner}, {"m_UpdateMode", mode++}});
}

void MakeLamps(const Place3D& scene) {
    AddComponent(Place(scene, "Eye", {0, 0, -2}), "Camera");
    SetFields(GetManager("RenderSettings"), {{"m_AmbientLight", UlmarEngine::Color(0.5f, 0.5f, 0.5f)}});
    const Place3D lamp = Place(scene, "Lamp");
    const auto paint = Script::New<UlmarEngine::Material>(UlmarEngine::Shader::Find("Diffuse"));
    AddComponent(lamp, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}});
    AddComponent(lamp, "MeshRenderer", {{"m_Materials", {paint}}});
    const auto off = LinearCurve<float>({{0, 0}, {1, 0}});
    const PackedObject red = LegacyClipBuilder(AnimationWrapMode::Loop)
                                 .Float("", "Material", "_Color.g", off)
                                 .Float("", "Material", "[0]._Color.b", off)
                                 .Float("", "Material", "_Color.rx", off)
                                 .Float("", "Material", "[-1]._Color.r", off)
                                 .Float("", "Material", "[1]._Color.r", off)
                                 .Build("Red");
    AddComponent(lamp, "Animation", {{"m_Animation", red}, {"m_Animations", {red}}, {"m_CullingType", 1}});
}

float GetX(const char* name) { return UlmarEngine::GameObject::Find(name)->transform()->position().x; }
} // namespace

TEST(AnimationCurves, ALiftThatWaitsAtItsFloorsStaysBetweenThem) {
    const TimedValues<float> ride = {{0, 0}, {1, 0}, {3, 4}, {4, 4}, {6, 0}};
    for (KeyedCurve<float> height : {SmoothCurve(ride), LoopingCurve(ride)})
        for (float time = 0; time < 6; time += 0.1f) {
            EXPECT_GE(height.Evaluate(time), 0) << time;
            EXPECT_LE(height.Evaluate(time), 4) << time;
        }
}

TEST(PackedAnimation, EachUpdateModeKeepsItsOwnTime) {
    PackedGame game({{"Race", MakeRace}, {"Lamps", MakeLamps}});
    for (int visit = 0; visit < 2; ++visit) {
        game.RunFrames(50);
        for (const char* name : {"Legacy", "Legacy physics", "Normal", "Physics", "Unscaled"})
            EXPECT_NEAR(GetX(name), 1, 0.12f) << name;

        UlmarEngine::Time::SetTimeScale(0);
        game.RunFrames(25);
        for (const char* name : {"Legacy", "Legacy physics", "Normal", "Physics"})
            EXPECT_NEAR(GetX(name), 1, 0.12f) << name;
        EXPECT_NEAR(GetX("Unscaled"), 1.5f, 0.12f);
        UlmarEngine::Time::SetTimeScale(1);

        game.LoadLevel("Lamps");
        game.RunFrames();
        EXPECT_EQ(game.GetPixel(32, 32) & 0xFFFF00, 0u) << "a culled animation must show in the first picture";
        EXPECT_GT(game.GetPixel(32, 32) & 0xFF, 100u);
        game.LoadLevel("Race");
    }
}
