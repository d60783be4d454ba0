#pragma once
#include "Packer/Authoring.h"
#include "Packer/Particles/ParticleValues.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Texture2D.h"

/// A particle system and the renderer that draws it. It emits along the transform's z axis, from a disc 2 m wide: one
/// particle a second, 1 m large, which flies 1 m and is gone after a second. They spread by up to 25 degrees; for rain,
/// which falls straight, set {"ShapeModule.angle", 0}. For a flame, set
/// {"EmissionModule.rate", ParticleValues::Constant(30)}, {"InitialModule.startSize", ParticleValues::Constant(0.3f)}
/// and {"ShapeModule.radius", 0.05f}. Pictures stand upright, where the component's own default would turn them by one
/// radian. One that waits for a script's Play has {"playOnAwake", false}: a Stop in Start comes after the first burst,
/// when the level has just loaded. One that plays once has {"looping", false}, and emits nothing more at the very end
/// of its "lengthInSec": within two seconds it emits one particle, not two. Returns the system.
PackedObject AddParticleSystem(const Script::Ref<UlmarEngine::Transform>& to,
                               const Script::Ref<UlmarEngine::Material>& material, const StoredFields& systemFields,
                               const StoredFields& rendererFields = {});

/// A white texture whose alpha falls off from the middle to the rim.
Script::Ref<UlmarEngine::Texture2D> MakeSoftDot();

enum class ParticleBlend { Additive, AlphaBlended };
Script::Ref<UlmarEngine::Material> MakeParticleMaterial(ParticleBlend blend,
                                                        const Script::Ref<UlmarEngine::Texture>& texture);
