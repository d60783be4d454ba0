// Packed, loaded and drawn by the real player, as scripts see it.
#include "Packer/Particles/ParticleEffects.h"
#include "ScriptApi/Graphics/ParticleSystem.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Resources/Resources.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/FlatScene.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;
using namespace ParticleValues;

namespace {
// Red is in the lowest byte of a pixel and alpha in the highest, so red light plus green light,
// 0x0000FF + 0x00FF00, gives kYellow.
constexpr uint32_t kBlack = 0xFF000000, kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kYellow = 0xFF00FFFF;

StoredFields MakeSpot(const Color& color) {
    // At 20 particles a second that live 0.2 s, about four lie on one spot, since neither a shape
    // nor a speed spreads them. Size 10 makes a square that reaches 5 units to each side, and
    // prewarm fills it before the first frame is drawn.
    return {{"prewarm", true},
            {"ShapeModule.enabled", false},
            {"EmissionModule.rate", Constant(20)},
            {"InitialModule.startLifetime", Constant(0.2f)},
            {"InitialModule.startSpeed", Constant(0)},
            {"InitialModule.startSize", Constant(10)},
            {"InitialModule.startColor", Solid(color)}};
}

/// Red light with green light over its right half, a green cube, and a streak that trails to the left.
void MakeSpots(const Ref<Transform>& scene) {
    AddPixelCamera(scene, 64, 64);
    const Ref<Material> light = MakeParticleMaterial(ParticleBlend::Additive, nullptr);
    const Ref<Transform> red = Place(scene, "Red", {10, 10, 0});
    AddParticleSystem(red, light, MakeSpot(Color::red()));
    // Green sits 5 units to the right of its parent Red, so the squares cover x 5 to 15 and x 10
    // to 20 and overlap from 10 to 15.
    AddParticleSystem(Place(red, "Green", {5, 0, 0}), light, MakeSpot(Color::green()));
    AddParticleSystem(Place(scene, "Cube", {40, 10, 5}), MakeParticleMaterial(ParticleBlend::AlphaBlended, nullptr),
                      MakeSpot(Color::green()),
                      {{"m_RenderMode", 4}, {"m_SortMode", 1}, {"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}});
    const Ref<Transform> streak = Place(scene, "Streak", {50, 40, 0});
    // The turn points the system's forward axis along +x. A particle then reaches back by its size
    // times the length scale, 10 * 3 = 30 units, so the streak covers about x 20 to 50.
    streak->SetLocalRotation(Quaternion::Euler(0, 90, 0));
    // SetFields comes after MakeSpot's fields and replaces their speed of 0, because a particle at
    // rest has no direction to stretch along.
    SetFields(AddParticleSystem(streak, light, MakeSpot(Color::red()), {{"m_RenderMode", 1}, {"m_LengthScale", 3}}),
              {{"InitialModule.startSpeed", Constant(1)}});
}
} // namespace

TEST(ParticlesInThePlayer, AreDrawnStoppedAndPlayedAgain) {
    for (int api : {2, 3}) {
        SCOPED_TRACE(api);
        PackedGame game({{"Spots", MakeSpots}, {"Again", MakeSpots}}, {.api = api});
        game.RunFrames(1);
        // Of the pixels below, x 7 lies only in the red square, x 12 in both squares, and x 55
        // just beyond the head of the streak.
        EXPECT_EQ(game.GetPixel(7, 10), kRed);
        EXPECT_EQ(game.GetPixel(6, 14), kRed) << "the corner of an upright picture";
        EXPECT_EQ(game.GetPixel(12, 10), kYellow);
        EXPECT_EQ(game.GetPixel(40, 10), kGreen);
        EXPECT_EQ(game.GetPixel(25, 40), kRed);
        EXPECT_EQ(game.GetPixel(55, 40), kBlack);

        const Ref<ParticleSystem> red = GameObject::Find("Red")->GetComponent<ParticleSystem>();
        // Stop(false) spares the child, so green light remains where yellow was. Red counts as
        // stopped only once its last particles, which live 0.2 s, are gone.
        red->Stop(false);
        EXPECT_FALSE(red->isStopped());
        game.RunFrames(15);
        EXPECT_TRUE(red->isStopped());
        EXPECT_EQ(game.GetPixel(12, 10), kGreen);
        red->Play();
        game.RunFrames();
        EXPECT_EQ(game.GetPixel(12, 10), kYellow);
        // Without an argument, Stop and Clear reach the child too; otherwise this pixel would stay
        // green.
        red->Stop();
        red->Clear();
        game.RunFrames();
        EXPECT_EQ(game.GetPixel(12, 10), kBlack);

        // The second level holds the same objects, so the yellow must come from its own packed
        // copy and not from the system that was just cleared.
        game.LoadLevel("Again");
        game.RunFrames();
        EXPECT_EQ(game.GetPixel(12, 10), kYellow);
    }
}

TEST(ParticlesInThePlayer, ReappearInTheFrameThatShowsThemAndAllocateNothing) {
    PackedGame game({{"Spots", MakeSpots}});
    const Ref<Transform> red = GameObject::Find("Red")->transform();
    game.RunFrames(3);
    // At x 500 the effect is far outside the 64 pixels that the camera shows, and Green moves
    // along as a child. After 20 unseen frames it must be drawn at once on its return.
    red->SetPosition({500, 10, 0});
    game.RunFrames(20);
    red->SetPosition({10, 10, 0});
    game.RunFrames();
    EXPECT_EQ(game.GetPixel(12, 10), kYellow);

    // These frames let buffers reach their working size before the count is taken; from then on a
    // steady effect may not allocate.
    game.RunFrames(30);
    const long before = CountAllocations();
    game.RunFrames(20);
    EXPECT_EQ(CountAllocations(), before);
}

TEST(ParticlesInThePlayer, TakeShadowsIfTheirAuthorSaysSo) {
    PackedGame game({{"Leaf", [](const Ref<Transform>& scene) {
                          AddPixelCamera(scene, 64, 64);
                          // The light leans 45 degrees towards +x, so over the 8 units of depth
                          // between post and leaf the shadow shifts from x 20 to x 28. The post is
                          // 4 units high, so its shadow spans y 30 to 34.
                          const Ref<Transform> sun = Place(scene, "Sun"), post = Place(scene, "Post", {20, 32, -8});
                          sun->SetLocalRotation(Quaternion::Euler(0, 45, 0));
                          AddComponent(sun, "Light", {{"m_Type", 1}, {"m_Shadows.m_Type", 1}});
                          const Ref<Material> matte = New<Material>(Shader::Find("Diffuse"));
                          post->SetLocalScale({4, 4, 1});
                          AddComponent(post, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}});
                          AddComponent(post, "MeshRenderer", {{"m_Materials", {matte}}});
                          AddParticleSystem(Place(scene, "Leaf", {32, 32, 0}), matte, MakeSpot(Color::white()),
                                            {{"m_ReceiveShadows", true}});
                      }}});
    game.RunFrames();
    // The low byte is the red channel. Both pixels lie on the leaf, which spans 27 to 37 in x and
    // y, but only the one at y 32 is in the shadow.
    EXPECT_LT(game.GetPixel(28, 32) & 255, (game.GetPixel(28, 36) & 255) / 2);
}

// Copies of a prefab with a sub-emitter and one mesh in two slots are destroyed, deactivated and kept across levels.
TEST(ParticlesInThePlayer, CopiesOfAnEffectAreIndependent) {
    const auto pack = [](const Ref<Transform>& scene) {
        AddPixelCamera(scene, 64, 64);
        const Ref<Material> light = MakeParticleMaterial(ParticleBlend::Additive, nullptr);
        const Ref<Transform> effect = MakePrefab("Effect");
        const PackedObject trail = AddParticleSystem(Place(effect, "Trail"), light, MakeSpot(Color::green()));
        SetFields(trail, {{"EmissionModule.rate", Constant(100)}});
        const auto cube = GetBuiltin("Mesh", "Cube.fbx");
        SetFields(AddParticleSystem(effect, light, MakeSpot(Color::red()),
                                    {{"m_RenderMode", 4}, {"m_Mesh", cube}, {"m_Mesh1", cube}}),
                  {{"SubModule.enabled", true}, {"SubModule.subEmitterBirth", trail}});
        AddResource("Effect", effect->gameObject());
    };
    PackedGame game({{"Stage", pack}, {"Empty", [](auto&) {}}});
    const auto spawn = [](float x) {
        return Object::Instantiate(Resources::Load<GameObject>("Effect"), {x, 10, 5}, Quaternion::identity());
    };
    const Ref<GameObject> left = spawn(10), right = spawn(40);
    game.RunFrames(5);
    // Yellow takes the red cube and the green trail that its births trigger, so one pixel shows
    // that both systems of a copy run.
    EXPECT_EQ(game.GetPixel(10, 10), kYellow);
    Object::Destroy(left);
    // With true the level is added to the running one, so the camera and the right copy remain.
    game.LoadLevel("Empty", true);
    game.RunFrames(20);
    EXPECT_EQ(game.GetPixel(10, 10), kBlack);
    EXPECT_EQ(game.GetPixel(40, 10), kYellow);

    right->SetActive(false);
    game.RunFrames(2);
    right->SetActive(true);
    game.RunFrames(5);
    EXPECT_EQ(game.GetPixel(40, 10), kYellow);
    // This load replaces the scene, camera included. No pixel is left to compare; the frames after
    // the teardown just have to run.
    game.LoadLevel("Empty");
    game.RunFrames(2);
}
