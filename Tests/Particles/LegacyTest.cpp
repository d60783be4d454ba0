#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Particles/Legacy/MeshSurfaceParticleEmitter.h"
#include "Runtime/Particles/Legacy/ParticleAnimator.h"
#include "Runtime/Particles/Legacy/WorldParticleCollider.h"
#include "Tests/Particles/ParticleTest.h"
#include "Tests/Support/TestMeshes.h"

namespace {
struct PointEmitter : MeshSurfaceParticleEmitter {
    void SetupParticles(LegacyParticles& all, const Vector3f& velocity, const Matrix3x3f&, size_t first) override {
        for (size_t i = first; i < all.size(); ++i)
            all[i] = {m_EmitterPosition, velocity, 1, 0, 2, maxEnergy, maxEnergy, {}};
    }
};

struct LegacyEmitters : ParticleTest {
    LegacyEmitters()
        : ParticleTest({ClassRegistry::AddClass<PointEmitter>, ClassRegistry::AddClass<ParticleAnimator>,
                        ClassRegistry::AddClass<WorldParticleCollider>}) {
        GetParticleEmitterList().Add(emitter.node);
        emitter.maxEnergy = 1;
    }
    GameObject& object = PlaceTurned({0, 2, 0}, {1, 0, 0}, 90);
    PointEmitter& emitter = *object.AddComponent<PointEmitter>();
    ParticleAnimator& animator = *object.AddComponent<ParticleAnimator>();
};
} // namespace

TEST_F(LegacyEmitters, EmitAtTheirRateIntoReservedRoom) {
    emitter.minEmission = emitter.maxEmission = 10;
    emitter.maxEnergy = 2;
    RunFrames(8, 8);
    EXPECT_EQ(emitter.particles.size(), 10u);
    EXPECT_EQ(emitter.particles.capacity(), 21u);
    emitter.minEmission = emitter.maxEmission = 1e9f;
    animator.stopSimulation = true;
    RunFrames(9, 8);
    EXPECT_EQ(emitter.particles.size(), ParticleEmitter::kMaxParticles);

    Mesh& mesh = MakeGridMesh();
    object.AddComponent<MeshFilter>()->SetMesh(&mesh);
    EXPECT_EQ(emitter.GetMesh().Deref(), &mesh);
}

TEST_F(LegacyEmitters, AOneShotIsAnimatedAndDestroysItsGameObject) {
    emitter.oneShot = true;
    emitter.localVelocity = {0, 0, 4};
    animator.damping = 0.25f;
    animator.sizeGrow = 3;
    animator.animateColor = true;
    animator.colorKeys[2] = {1, 2, 3, 4};
    animator.autodestruct = ParticleAnimator::kAwaitsParticles;
    RunFrames(4, 8);
    ASSERT_EQ(emitter.particles.size(), 50u);
    const LegacyParticle& particle = emitter.particles[0];
    EXPECT_THAT(particle.velocity, IsNear({0, -2, 0}, 1e-3f));
    EXPECT_NEAR(particle.size, 2, 1e-3f);
    EXPECT_EQ(particle.rotation, 1);
    EXPECT_EQ(particle.color, animator.colorKeys[2]);
    EXPECT_EQ(emitter.info.bounds.min, particle.position);

    RunFrames(5, 8);
    EXPECT_TRUE(emitter.particles.empty());
    const PPtr<GameObject> gone(&object);
    physics.Step();
    EXPECT_FALSE(gone.Deref());
    RunFrames();
}

TEST_F(LegacyEmitters, ParticlesBounceInEitherSpaceUnlessTooSlow) {
    PhysicsWorld::AddGround();
    auto& collider = *object.AddComponent<WorldParticleCollider>();
    emitter.oneShot = true;
    emitter.worldVelocity = {0, -8, 0};
    for (bool useWorldSpace : {true, false}) {
        emitter.useWorldSpace = useWorldSpace;
        emitter.particles.clear();
        RunFrames(2, 8);
        const Matrix4x4f toWorld = useWorldSpace ? Matrix4x4f() : object.GetTransform()->GetLocalToWorldMatrix();
        EXPECT_THAT(toWorld.TransformPoint(emitter.particles[0].position), IsNear({0, 0.51f, 0}, 1e-3f));
        EXPECT_THAT(toWorld.TransformVector(emitter.particles[0].velocity), IsNear({0, 4, 0}, 1e-3f));
    }
    emitter.particles.clear();
    collider.minSpeed = 5;
    RunFrames(2, 8);
    EXPECT_TRUE(emitter.particles.empty());
}
