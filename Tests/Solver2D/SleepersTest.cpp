#include "Runtime/Solver2D/Joints/DistanceJoint.h"
#include "Tests/Solver2D/SolverScene.h"
#include <gtest/gtest.h>
#include <random>

using namespace Solver2D;

namespace {
/// Boxes that come, go, sleep and are woken in every way, with a log of their contacts.
struct Crowd : SolverScene, ContactListener {
    Crowd() {
        world.SetContactListener(*this);
        AddFloor();
        for (Body*& body : bodies) body = &AddAnywhere();
    }
    size_t Below(size_t count) { return random() % count; }
    Vec2 Anywhere() { return {float(Below(300)) / 10, float(Below(40)) / 10 + 0.5f}; }
    Body& AddAnywhere() { return Below(2) ? AddBox(Anywhere()) : AddBall(Anywhere()); }

    void ChangeSomething() {
        Body *&body = bodies[Below(std::size(bodies))], &other = *bodies[Below(std::size(bodies))];
        switch (Below(9)) {
        case 0:
            if (&other == body) return;
            world.DestroyBody(*body);
            body = &AddAnywhere();
            return;
        case 1: return body->SetTransform(Anywhere(), float(Below(7)));
        case 2: return body->ApplyImpulse({float(Below(9)) - 4, 2});
        case 3: return body->ApplyForce({float(Below(900)), 0});
        case 4: return body->SetType(BodyType(Below(3)));
        case 5: return body->SetAwake(false);
        case 6: return body->GetFixtures().front().Refilter();
        case 7: {
            DistanceJointDef joint;
            joint.bodyA = body;
            joint.bodyB = &other;
            joint.length = 2;
            if (body != &other) world.CreateJoint(joint);
            return;
        }
        default:
            if (!world.GetJoints().empty()) world.DestroyJoint(world.GetJoints().front());
        }
    }

    void BeginContact(Contact& contact) override { Note(contact, 1); }
    void EndContact(Contact& contact) override { Note(contact, -1); }
    void Note(const Contact& contact, float kind) {
        const Vec2 a = contact.GetBodyA().GetPosition(), b = contact.GetBodyB().GetPosition();
        log.insert(log.end(), {kind, a.x, a.y, b.x, b.y});
    }

    std::mt19937 random;
    Body* bodies[60];
    std::vector<float> log;
};
} // namespace

TEST(SleepingBodies2D, AreSkippedWithoutAnyChangeToPosesOrContacts) {
    Crowd crowd, plain;
    int asleep = 0;
    for (int step = 0; step < 20000; ++step) {
        for (Crowd* each : {&crowd, &plain})
            if (each->Below(40) == 0) each->ChangeSomething();
        // Marking everything makes a step visit every body and contact, as plain loops would.
        for (const Body& body : plain.world.GetBodies()) plain.world.Mark(body);
        for (const Contact& contact : plain.world.GetContactManager().GetContacts())
            plain.world.GetContactManager().Mark(contact);

        for (Crowd* each : {&crowd, &plain}) each->Step();
        for (size_t i = 0; i < std::size(crowd.bodies); ++i) {
            const Body &body = *crowd.bodies[i], &expected = *plain.bodies[i];
            ASSERT_EQ(body.GetPosition(), expected.GetPosition()) << step;
            ASSERT_EQ(body.GetAngle(), expected.GetAngle()) << step;
            ASSERT_EQ(body.IsAwake(), expected.IsAwake()) << step;
            asleep += !body.IsAwake();
        }
        ASSERT_EQ(crowd.log, plain.log) << step;
        crowd.log.clear(), plain.log.clear();
    }
    EXPECT_GT(asleep, 20000 * 60 / 4); // with fewer sleeping bodies, the test would prove little
}
