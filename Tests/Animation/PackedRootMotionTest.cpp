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
    static constexpr const char* kBodies[] = {"CharacterController", "Rigidbody", "Rigidbody2D"};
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

TEST(PackedAnimation, BodiesTakeRootMotionEvenlyBetweenSteps) {
    static const char* const kCranes[] = {"Normal", "Physics", "Dynamic Normal", "Dynamic Physics"};
    const auto makeCranes = [](const Place3D& scene) {
        const auto roll = LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}});
        const auto turn = LinearCurve<Quaternionf>({{0, {}}, {1, {0, 0.5f, 0, std::sqrt(0.75f)}}});
        MuscleClipBuilder rolling, sitting;
        rolling.Loop().Motion(roll, turn).Position("Mast", roll);
        sitting.Loop().Motion(ConstantCurve(Vector3f()), ConstantCurve(Quaternionf()));
        for (const char* name : kCranes) {
            const std::string kind = name;
            const Place3D crane = Place(scene, name), driver = Place(crane, "Driver", {0, 3, 0});
            AddComponent(crane, "Rigidbody", {{"m_IsKinematic", !kind.starts_with("Dynamic")}, {"m_Interpolate", 1}});
            AddComponent(driver, "Rigidbody", {{"m_IsKinematic", true}});
            AddMovingAnimator(crane, rolling, kind.ends_with("Physics"));
            AddMovingAnimator(driver, sitting, false);
        }
    };
    PackedGame game({{"Cranes", makeCranes}});
    game.RunFrames(5, 0.015);
    std::map<std::string, std::pair<Api::Vector3, float>> last;
    for (int frame = 0; frame < 60; ++frame) {
        for (const char* name : kCranes) last[name] = {Find(name)->position(), Find(name)->eulerAngles().y};
        game.RunFrames(1, 0.015);
        for (const char* name : kCranes) {
            const auto& [position, heading] = last[name];
            EXPECT_NEAR(Api::Vector3::Distance(Find(name)->position(), position), 0.015f, 1e-3f) << name;
            EXPECT_NEAR(Find(name)->eulerAngles().y - heading, 60 * 0.015f, 0.1f) << name;
            EXPECT_LT(Api::Vector3::Distance(Find(name)->GetChild(0)->localPosition(), {0, 3, 0}), 1e-3f) << name;
        }
    }
}

TEST(PackedAnimation, AFlatHeroTakesRootMotionEvenlyBetweenSteps) {
    PackedGame game({{"Street", [](const Place3D& scene) {
                          const Place3D hero = Place(scene, "Hero");
                          AddComponent(hero, "Rigidbody2D", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
                          MuscleClipBuilder walk;
                          const auto way = LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}});
                          AddMovingAnimator(hero, walk.Loop().Motion(way, ConstantCurve(Quaternionf())), true);
                      }}});
    game.RunFrames(9, 0.015);
    for (int frame = 0; frame < 60; ++frame) {
        const float before = Find("Hero")->position().x;
        game.RunFrames(1, 0.015);
        EXPECT_NEAR(Find("Hero")->position().x - before, 0.015f, 1e-3f);
    }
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
        EXPECT_NEAR(Find(name)->position().x, 1, 0.01f) << name;
        EXPECT_NEAR(Find(name)->eulerAngles().y, 49, 1.1f) << name;
    }
}

TEST(PackedAnimation, KinematicCharactersWalkAboardWhatPhysicsMoves) {
    static const char* const kGuards[] = {"Normal", "Physics"};
    PackedGame game({{"Lift", [](const Place3D& scene) {
                          const Place3D lift = Place(scene, "Falling lift");
                          AddComponent(lift, "Rigidbody");
                          MuscleClipBuilder walk;
                          const auto way = LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}});
                          walk.Loop().Motion(way, ConstantCurve(Quaternionf()));
                          for (const char* name : kGuards) {
                              const Place3D guard = Place(lift, name);
                              AddComponent(guard, "Rigidbody", {{"m_IsKinematic", true}});
                              AddMovingAnimator(guard, walk, name == std::string("Physics"));
                          }
                      }}});
    game.RunFrames(50);
    for (const char* name : kGuards)
        EXPECT_LT(Api::Vector3::Distance(Find(name)->localPosition(), {1, 0, 0}), 0.03f) << name;
}

TEST(PackedAnimation, BodiesGlideAboardAMachineThatAnimatesPhysics) {
    const auto makeCrane = [](const Place3D& scene) {
        const Place3D crane = Place(scene, "Crane"), cabin = Place(crane, "Cabin");
        for (const Place3D& each : {cabin, Place(cabin, "Arm"), Place(cabin, "Driver")})
            AddComponent(each, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
        MuscleClipBuilder work;
        work.Position("Cabin", LinearCurve<Vector3f>({{0, {}}, {9, {9, 0, 0}}}));
        work.Position("Cabin/Arm", LinearCurve<Vector3f>({{0, {}}, {9, {0, 9, 0}}}));
        const ControllerPlan plan{.layers = {{.states = {{"Work", Play(MakeAnimatorClip("Work", work))}}}}};
        AddComponent(crane, "Animator", {{"m_Controller", MakeController("Crane", plan)}, {"m_UpdateMode", 1}});
    };
    PackedGame game({{"Crane", makeCrane}});
    Api::Vector3 arm;
    float heading = 0;
    for (int frame = 0; frame < 60; ++frame) {
        Find("Driver")->GetComponent<Api::Rigidbody>()->MoveRotation(Api::Quaternion::Euler(0, float(frame), 0));
        game.RunFrames(1, 0.01);
        if (frame > 9) {
            EXPECT_LT(Api::Vector3::Distance(Find("Arm")->position() - arm, {0.01f, 0.01f, 0}), 1e-3f);
            EXPECT_NEAR(Find("Driver")->eulerAngles().y - heading, 1, 0.01f);
            EXPECT_LT(Api::Vector3::Distance(Find("Driver")->localPosition(), {}), 1e-3f);
        }
        arm = Find("Arm")->position();
        heading = Find("Driver")->eulerAngles().y;
    }
}

TEST(PackedAnimation, AnInterpolatedHeroWalksOnWhileAScriptPushesHim) {
    PackedGame game(
        {{"Belt", [](const Place3D& scene) {
              const Place3D hero = Place(scene, "Hero");
              AddComponent(hero, "Rigidbody", {{"m_IsKinematic", true}, {"m_Interpolate", 1}});
              MuscleClipBuilder walk;
              walk.Loop().Motion(LinearCurve<Vector3f>({{0, {}}, {1, {1, 0, 0}}}), ConstantCurve(Quaternionf()));
              AddMovingAnimator(hero, walk, true);
          }}});
    for (int frame = 0; frame < 200; ++frame) {
        game.RunFrames(1, 0.005);
        Find("Hero")->SetPosition(Find("Hero")->position() + Api::Vector3(0.002f, 0, 0));
    }
    EXPECT_NEAR(Find("Hero")->position().x, 1.4f, 0.05f);
}

TEST(PackedAnimation, InterpolatedHeroesWhoTurnAsTheyWalkAreSteeredByAScript) {
    PackedGame game(
        {{"Bends", [](const Place3D& scene) {
              const auto bend = LinearCurve<Quaternionf>({{0, {}}, {1, {0, 0.5f, 0, std::sqrt(0.75f)}}});
              for (const char* name : {"Dynamic", "Kinematic"}) {
                  const Place3D hero = Place(scene, name);
                  AddComponent(hero, "Rigidbody", {{"m_IsKinematic", name[0] == 'K'}, {"m_Interpolate", 1}});
                  MuscleClipBuilder walk;
                  AddMovingAnimator(hero, walk.Loop().Motion(ConstantCurve(Vector3f()), bend), true);
              }
          }}});
    for (int frame = 0; frame < 100; ++frame) {
        game.RunFrames(1, 0.005);
        for (const char* name : {"Dynamic", "Kinematic"}) Find(name)->Rotate({0, 1, 0}, 0.2f);
    }
    for (const char* name : {"Dynamic", "Kinematic"}) EXPECT_NEAR(Find(name)->eulerAngles().y, 30 + 20, 3) << name;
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
