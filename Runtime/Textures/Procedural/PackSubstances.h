#pragma once
#include "Platform/Procedural/Linker.h"
#include <span>

class ProceduralMaterial;

/// Links the graphs of the materials into one, which they share afterwards. What can't be linked is reported, and never
/// tried again. On any thread, under ProceduralMaterial::inputLock.
void PackSubstances(std::span<ProceduralMaterial* const> materials);

/// The linker gave an output or an input of the material another number.
void OnLinkerUIDChanged(ProceduralMaterial& material, Procedural::Linker::Renumbered kind, uint32_t oldUID,
                        uint32_t newUID);

/// Makes an output for each of the material's textures, with the channels where the texture wants them.
Procedural::Error ShuffleOutputs(Procedural::Linker& linker, ProceduralMaterial& material);
