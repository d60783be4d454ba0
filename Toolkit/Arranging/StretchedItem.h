#pragma once
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

/// An item of a list may be stretched across it by anchors, such as a row between the left and the right side of a
/// window. This lays it out there, and leaves it where its list has put it along the other axis: 0 for a list that runs
/// to the right, 1 for one that runs down. Returns false, and does nothing, if the item isn't anchored across.
bool StretchAcross(const Ref<Transform>& item, int listAxis);

} // namespace UlmarEngine::Brix
