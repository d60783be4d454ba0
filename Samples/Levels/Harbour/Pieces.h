#pragma once
#include "Samples/Levels/Harbour/Palette.h"

class Boat;

// What the harbour is made of. Each piece is built at the place that it is given, which is on the waterline; scenery
// returns its renderer.

/// Its mirror image is right for a camera that stands at `eye` and looks at `target`.
void MakeSea(const Ref<Transform>& parent, const Vector3& eye, const Vector3& target);

PackedObject MakeHills(const Ref<Transform>& place);
PackedObject MakeTown(const Ref<Transform>& place, bool isNight); // extends to the left, like the pier
PackedObject MakePier(const Ref<Transform>& place, bool isNight);
PackedObject MakeLighthouse(const Ref<Transform>& place, bool isNight);
void MakeLantern(const Ref<Transform>& place, bool isLit); // on a post

PackedObject MakeBoat(const Ref<Transform>& place, const Color& hull, const Color& sail); // the bow points along z
Ref<Boat> MakeBoatPrefab(const Color& hull, const Color& sail); // one that sails, and has a horn
void MakeBuoy(const Ref<Transform>& place);
void MakeFlag(const Ref<Transform>& place); // flies along x
void MakeGulls(const Ref<Transform>& place);
