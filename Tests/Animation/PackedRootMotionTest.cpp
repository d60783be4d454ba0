#include "Packer/Animation/AnimatorAssets.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Services/Time.h"
#include "Tests/Animation/PackedScene.h"

/// With root motion, as the clips' `Motion` says.
static void AddMovingAnimator(const Place3D& to, const ControllerPlan& plan, bool animatesPhysics) {
    const Rig rig = {{"Mast", {}}};
    PlaceRig(to, rig);
    AddComponent(to, "Animator",
                 {{"m_Avatar", MakeAvatar("Avatar", BuildGenericAvatar(rig, "Mast"))},
                  {"m_Controller", MakeController("Controller", plan)},
                  {"m_UpdateMode", int(animatesPhysics)}});
}
static void AddMovingAnimator(const Place3D& to, const MuscleClipBuilder& curves, bool animatesPhysics) {
    AddMovingAnimator(to, {.layers = {{.states = {{"Play", Play(MakeAnimatorClip("Clip", curves))}}}}},
                      animatesPhysics);
}

TEST(PackedAnimation, AJumpGoesOnWhileTheClipOfItsTakeOffFadesOut) {
    static constexpr const char* kBodies[] = {"Rigidbody", "Rigidbody2D"};
    PackedGame game({{"Sky", [](const Place3D& scene) {
                          const auto still = ConstantCurve(Quaternionf());
                          MuscleClipBuilder leap, fall;
                          leap.Motion(LinearCurve<Vector3f>({{0, {}}, {0.2f, {0, 1, 0}}}), still);
                          fall.Loop().Motion(ConstantCurve(Vector3f()), still).options.m_LoopBlendPositionY = true;
                          const ControllerPlan plan{
                              .layers = {{.states = {{.name = "Leap",
                                                      .motion = Play(MakeAnimatorClip("Leap", leap)),
                                                      .transitions = {{"Fall", {ExitAt(0.9f)}, 1}}},
                                                     {"Fall", Play(MakeAnimatorClip("Fall", fall))}}}}};
                          for (const char* body : kBodies) {
                              const Place3D hero = Place(scene, body);
                              AddComponent(hero, body);
                              AddMovingAnimator(hero, plan, false);
                          }
                      }}});
    std::map<std::string, float> highest;
    for (int frame = 0; frame < 60; ++frame) {
        game.RunFrames();
        Api::Time::SetTimeScale(0); // a pause doesn't slow them down
        game.RunFrames();
        Api::Time::SetTimeScale(1);
        for (const char* body : kBodies) highest[body] = std::max(highest[body], Find(body)->position().y);
    }
    for (const char* body : kBodies) EXPECT_NEAR(highest[body], 0.9f + 5 * 5 / (2 * 9.81f), 0.15f) << body;
}

TEST(PackedAnimation, AHeroGlidesWhileAClipTakesThreeQuartersOffHisWeight) {
    PackedGame game({{"Sky", [](const Place3D& scene) {
                          MuscleClipBuilder glide;
                          glide.Loop().Motion(ConstantCurve(Vector3f()), ConstantCurve(Quaternionf()));
                          glide.Parameter("GravityWeight", ConstantCurve(0.25f));
                          const Place3D hero = Place(scene, "Hero");
                          AddComponent(hero, "CharacterController");
                          AddMovingAnimator(hero, glide, false);
                      }}});
    game.RunFrames(50);
    EXPECT_NEAR(Find("Hero")->position().y, -0.25f * 9.81f / 2, 0.1f);
}

TEST(PackedAnimation, KinematicCharactersStayOnTheDeckThatAnimatesPhysics) {
    const auto makeShip = [](const Place3D& scene) {
        const Place3D ship = Place(scene, "Ship"), deck = Place(ship, "Deck");
        AddComponent(deck, "Rigidbody", {{"m_IsKinematic", true}});
        MuscleClipBuilder sailing, standing;
        sailing.Position("Deck", LinearCurve<Vector3f>({{0, {}}, {9, {9, 0, 0}}}));
        const ControllerPlan plan{.layers = {{.states = {{"Sail", Play(MakeAnimatorClip("Sail", sailing))}}}}};
        AddComponent(ship, "Animator", {{"m_Controller", MakeController("Ship", plan)}, {"m_UpdateMode", 1}});
        standing.Loop().Motion(ConstantCurve(Vector3f()), ConstantCurve(Quaternionf()));
        for (const char* name : {"Normal", "Physics"}) {
            const Place3D guard = Place(deck, name);
            AddComponent(guard, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
            AddMovingAnimator(guard, standing, name == std::string("Physics"));
        }
    };
    PackedGame game({{"Ship", makeShip}});
    for (int frame = 0; frame < 50; ++frame) {
        for (const char* name : {"Normal", "Physics"})
            Find(name)->GetComponent<Api::Rigidbody>()->MoveRotation(Api::Quaternion::Euler(0, float(frame), 0));
        game.RunFrames();
    }
    for (const char* name : {"Normal", "Physics"}) {
        EXPECT_NEAR(Find(name)->position().x, 1, 0.03f) << name; // a step behind the deck
        EXPECT_NEAR(Find(name)->eulerAngles().y, 49, 1.1f) << name;
    }
}

TEST(PackedAnimation, AScriptSteersAHeroWhoseObjectIsInAFolder) {
    PackedGame game({{"Field", [](const Place3D& scene) {
                          const Place3D hero = Place(Place(scene, "Heroes"), "Hero");
                          AddComponent(hero, "Rigidbody", {{"m_UseGravity", false}});
                          MuscleClipBuilder idle;
                          idle.Loop().Motion(ConstantCurve(Vector3f()), ConstantCurve(Quaternionf()));
                          AddMovingAnimator(hero, idle, false);
                      }}});
    const auto body = Find("Hero")->GetComponent<Api::Rigidbody>();
    for (int frame = 0; frame < 60; ++frame) {
        game.RunFrames(1, 0.005);
        body->MoveRotation(body->rotation() * Api::Quaternion::Euler(0, 1, 0));
    }
    EXPECT_NEAR(Find("Hero")->eulerAngles().y, 60, 3);
}
