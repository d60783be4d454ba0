/*
 * Lets an animation curve change a particle system's emission rate while the system may still be
 * updating on a worker thread. The scene holds one object with the system, the animation and a
 * script that samples the animation late in each frame.
 */
#include "Packer/Animation/LegacyClipBuilder.h"
#include "Packer/Particles/ParticleEffects.h"
#include "ScriptApi/Media/Animation.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Tests/Support/PackedGame.h"
#include <gtest/gtest.h>
#include <thread>

using namespace UlmarEngine;

namespace {
struct Sampler : ScriptBehaviour {
    static void Describe(Description<Sampler>& type) {
        type.Class<ScriptBehaviour>("Test.Sampler");
        type.Method("LateUpdate", &Sampler::LateUpdate);
    }
    void LateUpdate() {
        for (int i = 0; i < 1000; ++i) std::this_thread::yield(); // so that a worker takes the system's job
        GetComponent<Animation>()->Sample();
    }
};

void MakeFire(const Ref<Transform>& scene) {
    const Ref<Transform> fire = Place(scene, "Fire");
    AddParticleSystem(fire, MakeParticleMaterial(ParticleBlend::Additive, nullptr), {});
    // The rate climbs from 20 to 40 within a second, for example 30 at 0.5 s, so samples at
    // different times write different values.
    const PackedObject flare =
        LegacyClipBuilder(AnimationWrapMode::Loop)
            .Float("", "ParticleSystem", "EmissionModule.rate.scalar", LinearCurve<float>({{0, 20}, {1, 40}}))
            .Build("Flare");
    AddComponent(fire, "Animation", {{"m_Animation", flare}, {"m_Animations", {flare}}});
    // Sampler must share the object with the Animation, because GetComponent looks there.
    fire->gameObject()->AddComponent<Sampler>();
}
} // namespace

/// Fails only under the thread sanitizer, which sees a field written while the system's job reads it.
TEST(SampledAnimation, WaitsForTheParticlesThatItsCurvesChange) {
    PackedGame game({{"Fire", MakeFire}}, {.registerScripts = [] { RegisterTypes<Sampler>(); }});
    game.RunFrames(10);
}
