#pragma once
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Shapes/CircleShape.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"

namespace Solver2D {

constexpr float kGravity = 10, kStep = 0.02f;

inline PolygonShape MakeBox(float width, float height, Vec2 center = {}) {
    const Vec2 half{width / 2, height / 2}, across{half.x, -half.y};
    const Vec2 corners[] = {center - half, center + across, center + half, center - across};
    PolygonShape box;
    box.Set(corners);
    return box;
}

/// A world with a ground body that has no shape yet, for tests and benchmarks.
struct SolverScene {
    World world{{0, -kGravity}};
    Body& ground = *world.CreateBody({});

    Body& Add(const Shape& shape, BodyDef body, FixtureDef fixture = {.friction = 0.6f}) {
        Body& made = *world.CreateBody(body);
        fixture.shape = &shape;
        fixture.density = 1;
        made.CreateFixture(fixture);
        return made;
    }
    Body& AddBox(Vec2 position, float mass = 1) {
        return Add(MakeBox(1, 1), {.type = BodyType::Dynamic, .position = position, .mass = mass});
    }
    Body& AddBall(Vec2 position, float mass = 1, float radius = 0.5f) {
        return Add(CircleShape(radius), {.type = BodyType::Dynamic, .position = position, .mass = mass});
    }
    void AddFloor(float width = 200) { Add(MakeBox(width, 1), {.position = {0, -0.5f}}); } // its top is at y = 0

    /// Returns the box at the top.
    Body& AddPyramid(int rows) {
        Body* last = nullptr;
        for (int row = 0; row < rows; ++row)
            for (int i = 0; i < rows - row; ++i)
                last = &AddBox({1.125f * (i - (rows - row - 1) / 2.f), 0.52f + 1.02f * row});
        return *last;
    }

    void Step(int steps = 1, float dt = kStep) {
        constexpr int kVelocityIterations = 8, kPositionIterations = 3;
        for (int i = 0; i < steps; ++i) world.Step(dt, kVelocityIterations, kPositionIterations);
    }
    void RunFor(float seconds) { Step(int(std::lround(seconds / kStep))); }
};

} // namespace Solver2D
