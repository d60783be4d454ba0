#pragma once
#include "Packer/Animation/MuscleClipBuilder.h"
#include "Runtime/Kinetra/Humans/Human.h"
#include <functional>
#include <optional>

/// How an actor stands at one moment. Places are in the clip's space, in metres at the actor's size; the identity is
/// upright and faces +Z.
struct Stance {
    kinetra::xform hips = {};                            // the hips bone's position, and its rotation from rest
    std::array<float, kinetra::HumanDoFCount> muscles{}; // 0 is half-way; the knees and elbows are then bent
    std::optional<kinetra::xform> soles[2] = {}; // left and right, under the ankle; IK then sets that leg's muscles
};

/// Lets the actor perform for `length` seconds, and records the dense curves of a humanoid clip: the muscles, the body
/// and the four goals. The clip then plays on any humanoid, and its root motion is that of the body.
void RecordHumanMotion(MuscleClipBuilder& clip, const kinetra::Human& actor, float length,
                       const std::function<Stance(float time)>& perform);
