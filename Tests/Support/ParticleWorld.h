#pragma once
#include "Packer/Particles/ParticleValues.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Particles/Rendering/ParticleSystemRenderer.h"
#include "Tests/Support/PhysicsWorld.h"
#include "Tests/Support/TestGfxDevice.h"

class Camera;

/// Particles with physics and a camera, without a player:
///     ParticleWorld world;
///     ParticleSystem& sparks = world.AddSystem(Burst(10) + StoredFields{{"InitialModule.gravityModifier", 1}});
///     world.RunFrames(50);
/// The camera stands at (0, 0, -10) and looks along z.
class ParticleWorld {
public:
    explicit ParticleWorld(std::vector<void (*)()> moreAreas = {});
    ~ParticleWorld();

    /// It plays with seed 1. Unless the fields say otherwise, its particles start unturned at its origin and fly along
    /// z at speed 1 for a second.
    static ParticleSystem& AddSystem(const StoredFields& fields = {}, GameObject* to = nullptr);
    static ParticleSystemRenderer& RendererOf(const ParticleSystem& system);

    void BeginFrame(int framesPerSecond = 50); // the jobs may still run
    void RunFrames(int count = 1, int framesPerSecond = 50);

    std::vector<TestGfxDevice::Draw> Draw(std::initializer_list<const ParticleSystem*> systems,
                                          ShaderChannel alsoWanted = kShaderChannelColor);

    TestGfxDevice device;
    PhysicsWorld physics;
    Camera& camera;
};

/// Emits so many particles at the start of each loop, and no others.
StoredFields Burst(int count);
StoredFields operator+(StoredFields fields, const StoredFields& more);
