/*
 * Steps particle systems by calling the player loop's callbacks directly, and collects what their
 * renderers draw on a test device. Systems are described by stored fields, which Burst and
 * operator+ help to put together and AddSystem lays over its plain defaults. BeginFrame only
 * starts a frame; RunFrames takes it through to the end, which must have happened before Draw can
 * show the result.
 */
#include "Tests/Support/ParticleWorld.h"
#include "Runtime/Bindings/Particles/BindParticles.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/MeshRenderers/RegisterMeshRenderers.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Particles/RegisterParticles.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Shaders/RegisterShaders.h"
#include "Runtime/Textures/RegisterTextures.h"

using namespace ParticleValues;

static std::vector<void (*)()> WithParticles(std::vector<void (*)()> areas) {
    // The areas for particles go in front, so those that a test adds are registered after them.
    areas.insert(areas.begin(), {RegisterTextures, RegisterShaders, RegisterCameras, RegisterMeshRenderers,
                                 RegisterParticles, BindParticles});
    return areas;
}

ParticleWorld::ParticleWorld(std::vector<void (*)()> moreAreas)
    : physics(WithParticles(std::move(moreAreas))),
      camera(PhysicsWorld::Add<Camera>(PhysicsWorld::Place({0, 0, -10}))) {}
ParticleWorld::~ParticleWorld() = default;

// The steady rate is zero and a single burst is set, so nothing but its particles comes out.
StoredFields Burst(int count) {
    return {{"EmissionModule.rate", Constant(0)}, {"EmissionModule.m_BurstCount", 1}, {"EmissionModule.cnt0", count}};
}

// The second list goes behind the first, and nothing is merged: a name may occur twice. AddSystem
// counts on the later entry to win, so that a seed of 7 from the caller replaces the 1 in its
// defaults.
StoredFields operator+(StoredFields fields, const StoredFields& more) {
    fields.insert(fields.end(), more.begin(), more.end());
    return fields;
}

ParticleSystem& ParticleWorld::AddSystem(const StoredFields& fields, GameObject* to) {
    const StoredFields plain = {
        {"randomSeed", 1}, {"ShapeModule.enabled", false}, {"InitialModule.startRotation", Constant(0)}};
    return PhysicsWorld::Add<ParticleSystem>(to ? *to : PhysicsWorld::Place(), plain + fields);
}

// The system's object must have a renderer, as the result is dereferenced at once.
ParticleSystemRenderer& ParticleWorld::RendererOf(const ParticleSystem& system) {
    return *system.GetGameObject()->FindComponent<ParticleSystemRenderer>();
}

void ParticleWorld::BeginFrame(int framesPerSecond) {
    // With a capture rate the time step doesn't depend on the real clock: at 50 each frame lasts
    // 0.02 seconds, however long the test takes.
    GetTimeManager().SetCaptureFrameRate(framesPerSecond);
    GetTimeManager().Update();
    gPlayerLoopCallbacks.beginParticles();
}

void ParticleWorld::RunFrames(int count, int framesPerSecond) {
    for (int i = 0; i < count; ++i) {
        // The order matters: jobs that BeginFrame started may run until finishParticles, and the
        // renderers are updated only after that.
        BeginFrame(framesPerSecond);
        gPlayerLoopCallbacks.updateParticleEmitters();
        gPlayerLoopCallbacks.finishParticles();
        gPlayerLoopCallbacks.updateMovedRenderers();
    }
}

// Needs at least one system, since the first one's renderer does the drawing. One alone goes
// through Render and several through RenderMultiple, so a test reaches both paths by the number it
// passes.
std::vector<TestGfxDevice::Draw> ParticleWorld::Draw(std::initializer_list<const ParticleSystem*> systems,
                                                     ShaderChannel alsoWanted) {
    GetRenderManager().SetCurrentCamera(&camera);
    device.SetViewMatrix(camera.GetWorldToCameraMatrix());
    VertexChannelBindings channels;
    channels.Bind(kShaderChannelVertex, kVertexInputPosition);
    // The wanted channel is fed to the colour input, whichever it is, so that a test can look at
    // its values there.
    channels.Bind(alsoWanted, kVertexInputColor);
    std::vector<BatchInstance> instances;
    for (const ParticleSystem* system : systems) instances.push_back({{}, &RendererOf(*system), 0, 0});
    if (instances.size() == 1)
        instances[0].renderer->Render(0, channels);
    else
        instances[0].renderer->RenderMultiple(instances, channels);
    // Leaves the device's list empty, so that the next call doesn't return these draws again.
    return std::exchange(device.draws, {});
}
