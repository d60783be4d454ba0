#pragma once
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/Memory.h"

// Skinned cloths touch nothing else, so they are spread over kit scenes of their own, and each scene is one job. A job
// touches only its scene and its cloths, while the main thread waits.

namespace Ulmar {
class SkinnedCloth;
}

struct SkinnedClothScene {
    PhysicsKit::Scene* kitScene = nullptr;                  // released by the first step that finds it without cloths
    Vector<Ulmar::SkinnedCloth*, MemLabel::Physics> cloths; // they enter and leave themselves
};

/// The first one without cloths, or else the one with the fewest particles. Needs the physics kit.
SkinnedClothScene& ChooseSkinnedClothScene();
int GetSkinnedClothSceneLimit(int processorCount);
/// False in a frame of a paused game: skinned cloths then stand still.
bool DoesSkinnedClothMove();

// They fill and empty the frame's cloth slot.
void InitializeSkinnedClothScenes();
void CleanupSkinnedClothScenes();
