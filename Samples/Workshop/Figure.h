#pragma once
#include "Samples/Workshop/Workshop.h"

// A skinned low-poly person, and a controller that moves any of them by root motion:
//     const PackedObject controller = MakeFigureController();
//     PlaceFigure(quay, "Sailor", {0, 0, 0}, Physique::Lanky, navy, controller);
//     PlaceFigure(quay, "Cook", {2, 0, 0}, Physique::Stout, white, controller);

enum class Physique { Lanky, Stout };

/// It stands on `position` and faces +Z. The returned object has the Animator. Without a parent it is a prefab.
Ref<Transform> PlaceFigure(const Ref<Transform>& parent, const char* name, const Vector3& position, Physique physique,
                           const Color& jersey, PackedObject controller);

/// Gives a figure bodies and joints, so that it can fall down limp. They follow its animation until a script switches
/// its Animator off, and calls SetIsKinematic(false) on each body.
void AddRagdoll(const Ref<Transform>& figure);

enum class Pace { Stand, Walk, Run };

/// The triggers "Stand", "Walk" and "Run" blend over to that pace; "Wave" waves with the right arm at any of them. Who
/// changes the pace within a blend resets the other two triggers first: those that wait would go on to their own pace.
PackedObject MakeFigureController(Pace startingPace = Pace::Stand);
