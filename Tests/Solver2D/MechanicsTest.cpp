#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Solver2D/Shapes/ChainShape.h"
#include "Tests/Solver2D/SolverScene.h"
#include <gtest/gtest.h>

namespace Solver2D {

struct Mechanics2D : testing::Test, SolverScene {};
constexpr BodyType kDynamic = BodyType::Dynamic;

TEST_F(Mechanics2D, AllMassesFallAlike) {
    Body &light = AddBall({0, 0}, 0.01f), &heavy = AddBox({5, 0}, 1000);
    RunFor(2);
    EXPECT_NEAR(light.GetLinearVelocity().y, -2 * kGravity, 1e-3);
    EXPECT_NEAR(light.GetPosition().y, -kGravity / 2 * 2 * (2 + kStep),
                1e-3); // semi-implicit Euler is half a step ahead
    EXPECT_EQ(light.GetPosition().y, heavy.GetPosition().y);
}

TEST_F(Mechanics2D, DragGivesATerminalSpeedAndForcesLastOneStep) {
    Body& damped = Add(CircleShape(1), {.type = kDynamic, .linearDamping = 2});
    Body& pushed = Add(CircleShape(1), {.type = kDynamic, .position = {9, 0}, .mass = 2, .gravityScale = 0});
    pushed.ApplyForce({100, 0}, 50);
    RunFor(10);
    EXPECT_NEAR(damped.GetLinearVelocity().y, -kGravity / 2, 1e-3);
    EXPECT_NEAR(pushed.GetLinearVelocity().x, 100 * kStep / 2, 1e-5);
    EXPECT_NEAR(pushed.GetAngularVelocity(), 50 * kStep, 1e-5); // a disc of this mass has an inertia of 1
}

TEST_F(Mechanics2D, ABoxSlidesDownASlopeOnlyBeyondItsAngleOfFriction) {
    for (float angle : {0.45f, 0.65f}) { // friction 0.6 holds up to 0.54
        SolverScene scene;
        scene.Add(MakeBox(200, 1), {.angle = angle});
        Body& box =
            scene.Add(MakeBox(2, 1), {.type = kDynamic, .position = Rot(angle).Apply({0, 1.015f}), .angle = angle});
        scene.RunFor(2);
        const float acceleration = std::max(kGravity * (std::sin(angle) - 0.6f * std::cos(angle)), 0.f);
        EXPECT_NEAR(Magnitude(box.GetLinearVelocity()), 2 * acceleration, 0.02) << angle;
    }
}

TEST_F(Mechanics2D, ADiscRollsAtTwoThirdsOfTheAccelerationOfSliding) {
    const float angle = 0.3f;
    Add(MakeBox(200, 1), {.angle = angle});
    Body& disc = AddBall(Rot(angle).Apply({0, 1.005f}));
    RunFor(2);
    EXPECT_NEAR(Magnitude(disc.GetLinearVelocity()), 2 * kGravity * std::sin(angle) * 2 / 3, 0.02);
}

TEST_F(Mechanics2D, CollisionsKeepMomentumAndElasticOnesEnergyToo) {
    for (float restitution : {0.f, 0.5f, 1.f}) {
        SolverScene scene;
        scene.world.gravity = {};
        Body& a = scene.Add(CircleShape(0.5f), {.type = kDynamic, .linearVelocity = {4, 0}, .mass = 3},
                            {.restitution = restitution});
        Body& b = scene.Add(MakeBox(1, 1), {.type = kDynamic, .position = {3, 0}});
        scene.RunFor(1);
        EXPECT_NEAR(3 * a.GetLinearVelocity().x + b.GetLinearVelocity().x, 12, 1e-4);
        EXPECT_NEAR(b.GetLinearVelocity().x - a.GetLinearVelocity().x, 4 * restitution, 1e-3);
    }
}

TEST_F(Mechanics2D, ARubberBallKeepsItsHeight) {
    AddFloor();
    Body& ball = Add(CircleShape(0.5f), {.type = kDynamic, .position = {0, 1.8f}}, {.restitution = 1});
    RunFor(60);
    float top = 0;
    for (int step = 0; step < 100; ++step, Step()) top = std::max(top, ball.GetPosition().y);
    EXPECT_NEAR(top, 1.8f, 0.1);
}

TEST_F(Mechanics2D, BallsThatAppearInOnePlacePart) {
    world.gravity = {};
    const Body* balls[] = {&AddBall({}), &AddBall({}), &AddBall({})};
    RunFor(2);
    for (int i = 0; i < 3; ++i)
        EXPECT_GT(Magnitude(balls[i]->GetPosition() - balls[(i + 1) % 3]->GetPosition()), 0.95f);
}

TEST_F(Mechanics2D, AMarbleComesToRestInAShallowValley) {
    constexpr float kSlope = 0.09f;
    for (float side : {-5.f, 5.f}) Add(MakeBox(10, 1, {side, -0.5f}), {.angle = side > 0 ? kSlope : -kSlope});
    const Body& marble = Add(CircleShape(0.1f), {.type = kDynamic, .position = {0.3f, 0.15f}});
    RunFor(35);
    EXPECT_FALSE(marble.IsAwake());
    EXPECT_NEAR(marble.GetPosition().x, 0, 0.01);
}

TEST_F(Mechanics2D, AGlancingBlowKeepsAngularMomentum) {
    world.gravity = {};
    Body* bodies[] = {&AddBox({0, 0.7f}, 2), &AddBox({3, 0})};
    bodies[0]->SetLinearVelocity({2, 0});
    RunFor(3);
    float momentum = 0;
    for (Body* body : bodies)
        momentum += body->GetMass() * Cross(body->GetWorldCenter(), body->GetLinearVelocity()) +
                    body->GetInertia() * body->GetAngularVelocity();
    EXPECT_NEAR(momentum, -2 * 0.7f * 2, 0.03);
    EXPECT_GT(std::abs(bodies[1]->GetAngularVelocity()), 0.5f);
}

TEST_F(Mechanics2D, APyramidStandsForAMinuteSleepsAndWakesAsOne) {
    AddFloor();
    Body& top = AddPyramid(20);
    RunFor(60);
    EXPECT_NEAR(top.GetPosition().x, 0, 0.1);
    EXPECT_NEAR(top.GetPosition().y, 0.5f + 20 * 1.015f - 1, 0.15);
    for (const Body& body : world.GetBodies()) ASSERT_FALSE(body.IsMoving());

    top.ApplyImpulse({0.01f, 0});
    Step();
    for (const Body& body : world.GetBodies()) ASSERT_TRUE(body.IsAwake() || body.IsStatic());
}

TEST_F(Mechanics2D, OneBodyThatMayNotSleepKeepsOnlyItsIslandAwake) {
    AddFloor();
    Body &below = AddBox({0, 0.5f}), &apart = AddBox({5, 0.5f});
    AddBox({0, 1.52f}).SetSleepingAllowed(false);
    RunFor(3);
    EXPECT_TRUE(below.IsAwake());
    EXPECT_FALSE(apart.IsAwake());
}

TEST_F(Mechanics2D, ABulletNeverPassesAThinWall) {
    const CircleShape ball(0.05f);
    const PolygonShape plank = MakeBox(0.6f, 0.1f), slab = MakeBox(0.06f, 2000);
    const EdgeShape line({0, -1000}, {0, 1000});
    for (const Shape* wall : std::initializer_list<const Shape*>{&slab, &line})
        for (const Shape* shape : std::initializer_list<const Shape*>{&ball, &plank})
            for (int shot = 0; shot < 40; ++shot) {
                SolverScene scene;
                scene.Add(*wall, {});
                const Vec2 velocity = Rot(0.03f * (shot - 20)).Apply({50 + 47.f * shot, 0});
                Body& bullet = scene.Add(*shape, {.type = kDynamic,
                                                  .position = {-7.3f, 0},
                                                  .angle = float(shot),
                                                  .linearVelocity = velocity,
                                                  .angularVelocity = 3.f * shot,
                                                  .bullet = true});
                scene.Step(25);
                ASSERT_LT(bullet.GetPosition().x, 0) << wall->kind << " " << shape->kind << " " << shot;
            }

    Add(slab, {});
    Body& plain = Add(ball, {.type = kDynamic, .position = {-7.3f, 0}, .linearVelocity = {200, 0}});
    Step(5);
    EXPECT_GT(plain.GetPosition().x, 0) << "only bullets have continuous collision";
}

TEST_F(Mechanics2D, ABulletNeverSinksIntoACornerThatItsOwnCornerMeets) {
    world.gravity = {};
    Add(MakeBox(10, 0.1f), {.position = {-5, -0.05f}}); // has a corner at the origin
    for (int shot = -10; shot <= 10; ++shot) {
        Body& bullet = Add(MakeBox(0.5f, 0.5f), {.type = kDynamic,
                                                 .position = {1.4f + 0.002f * shot, 1.4f},
                                                 .linearVelocity = {-21, -21},
                                                 .fixedRotation = true,
                                                 .bullet = true});
        for (int i = 0; i < 5; ++i) {
            Step();
            EXPECT_GT(std::max(bullet.GetPosition().x, bullet.GetPosition().y), 0.24f) << shot;
        }
        world.DestroyBody(bullet);
    }
}

TEST_F(Mechanics2D, ATowerOfBulletsStands) {
    AddFloor();
    Body* top = nullptr;
    for (int storey = 0; storey < 4; ++storey) {
        const float floor = 1.7f * float(storey);
        for (float x : {-1.f, 1.f})
            Add(MakeBox(0.3f, 1.4f), {.type = kDynamic, .position = {x, floor + 0.7f}, .mass = 1, .bullet = true});
        top = &Add(MakeBox(2.6f, 0.3f), {.type = kDynamic, .position = {0, floor + 1.55f}, .mass = 1, .bullet = true});
    }
    RunFor(10);
    EXPECT_NEAR(top->GetPosition().y, 1.7f * 3 + 1.55f, 0.15);
}

TEST_F(Mechanics2D, TwoBulletsMeetHeadOn) {
    world.gravity = {};
    Body& a =
        Add(CircleShape(0.1f), {.type = kDynamic, .position = {-5, 0}, .linearVelocity = {400, 0}, .bullet = true});
    Body& b =
        Add(CircleShape(0.1f), {.type = kDynamic, .position = {5, 0}, .linearVelocity = {-400, 0}, .bullet = true});
    Step(3);
    EXPECT_NEAR(a.GetPosition().x, -0.1f, 0.02);
    EXPECT_NEAR(b.GetPosition().x, 0.1f, 0.02);
}

TEST_F(Mechanics2D, BoxesAndBallsSlideAcrossTheJointsOfAChain) {
    for (float direction : {1.f, -1.f}) { // the sliders lie behind the chain, then in front of it
        SolverScene scene;
        std::vector<Vec2> points;
        for (int i = -40; i <= 40; ++i) points.push_back({direction * 0.5f * i, 0});
        ChainShape chain;
        chain.CreateChain(points);
        scene.Add(chain, {}, {.friction = 0});
        Body* sliders[] = {&scene.AddBox({-15, 0.49f}), &scene.AddBall({-10, 0.5f})};
        for (Body* body : sliders) body->SetLinearVelocity({5, 0});
        scene.RunFor(4);
        for (Body* body : sliders) {
            EXPECT_NEAR(body->GetLinearVelocity().x, 5, 1e-2);
            EXPECT_NEAR(body->GetPosition().y, 0.51f, 0.01);
        }
    }
}

TEST_F(Mechanics2D, AFastCrateIsHeldByASlopeOfTriangles) {
    constexpr float kSlope = 0.4f;
    for (float x = -3; x < 3; ++x) { // as a polygon collider is cut up
        const Vec2 top{x, kSlope * x}, nextTop{x + 1, kSlope * (x + 1)}, bottom{x, -5}, nextBottom{x + 1, -5};
        for (const Vec2& last : {bottom, nextTop}) {
            PolygonShape triangle;
            triangle.Set(std::array{top, nextBottom, last});
            Add(triangle, {});
        }
    }
    for (float height : {3.1f, 3.6f, 4.15f, 4.7f}) {
        Body& crate =
            Add(MakeBox(0.5f, 0.5f),
                {.type = kDynamic, .position = {0.02f, height}, .linearVelocity = {0, -25}, .fixedRotation = true});
        RunFor(1);
        EXPECT_GT(crate.GetPosition().y, kSlope * crate.GetPosition().x) << height;
        world.DestroyBody(crate);
    }
}

TEST_F(Mechanics2D, ABallThatLiesBeyondAnEdgeRollsOff) {
    Add(MakeBox(4, 1), {.position = {-2, -0.5f}});
    Body& ball = AddBall({0.04f, 0.31f}, 1, 0.3f);
    RunFor(3);
    EXPECT_LT(ball.GetPosition().y, -1);
}

static std::vector<float> Tumble() {
    SolverScene scene;
    scene.AddFloor();
    scene.AddPyramid(8);
    scene.Add(CircleShape(0.4f),
              {.type = kDynamic, .position = {-20, 3}, .linearVelocity = {90, 0}, .mass = 5, .bullet = true});
    scene.RunFor(4);
    std::vector<float> poses;
    for (const Body& body : scene.world.GetBodies())
        poses.insert(poses.end(), {body.GetPosition().x, body.GetPosition().y, float(body.GetAngle())});
    return poses;
}

TEST_F(Mechanics2D, TwoRunsGiveTheSamePosesAndLeaveNoMemory) {
    const long blocks = CountBlocks(MemLabel::Physics);
    const std::vector<float> first = Tumble();
    EXPECT_EQ(CountBlocks(MemLabel::Physics), blocks);
    AddPyramid(3); // the second run lies elsewhere in memory
    EXPECT_EQ(first, Tumble());
}

TEST_F(Mechanics2D, AStepMovesNoBodyFartherThanAllowed) {
    world.gravity = {};
    world.tuning.maxRotation = 1;
    Body& body = Add(CircleShape(1), {.type = kDynamic, .linearVelocity = {1e6f, 0}, .angularVelocity = -1e6f});
    Step();
    EXPECT_FLOAT_EQ(body.GetPosition().x, 100);
    EXPECT_FLOAT_EQ(body.GetAngle(), -1);
}

} // namespace Solver2D
