#pragma once
#include "Samples/Workshop/Workshop.h"

// Two levels that physics plays by itself. Joints, wheels and cloth are stored fields; four small scripts do the rest.

/// A cart rolls down a ramp into a stack of crates, a crane swings its load, and a sail fills and flaps.
void MakeQuay(const Ref<Transform>& scene);

/// In the plane: a lorry crosses a plank bridge below a windmill, and a ball on a chain clears its way.
void MakeMill(const Ref<Transform>& scene);
