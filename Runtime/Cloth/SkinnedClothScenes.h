#pragma once
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/Memory.h"

// Skinned cloths collide with nothing, so they are spread over scenes of their own, and each scene is stepped by one
// job. A job uses only its scene and its cloths, while the main thread waits.

namespace Ulmar {
class SkinnedCloth;
}

struct SkinnedClothScene {
    PhysicsKit::Scene* kitScene = nullptr;                  // released by the next step once there are no cloths
    Vector<Ulmar::SkinnedCloth*, MemLabel::Physics> cloths; // each adds and removes itself
};

/// Returns the scene with the fewest particles, for a new cloth.
SkinnedClothScene& ChooseSkinnedClothScene();
int GetSkinnedClothSceneLimit(int processorCount);
/// Returns false in frames of a paused game, in which skinned cloths stand still.
bool DoesSkinnedClothMove();

// Connect the cloth stage of the frame, and disconnect it.
void InitializeSkinnedClothScenes();
void CleanupSkinnedClothScenes();
