#pragma once
#include "ScriptApi/Object/GameObject.h"

/// What keys and pads can reach. A pointer that is on the screen needs none of this: its ray hits what lies on top.
namespace UlmarEngine::Brix::Reach {

/// Whether the first object is drawn over the other one, by a later camera or in a higher panel.
bool IsAbove(const Ref<GameObject>& go, const Ref<GameObject>& other);
/// Whether the object, or a window around it, has faded out or has been scaled to zero.
bool IsHidden(const Ref<GameObject>& go);
/// Whether the object is hidden, or something touchable lies over it. What a list has scrolled out is only covered with
/// the list.
bool IsCovered(const Ref<GameObject>& go);
/// Whether the object is hidden, or covered by a dialogue, which has controls for the keys, unlike a message that
/// appears over others.
bool IsOutOfReach(const Ref<GameObject>& go);

} // namespace UlmarEngine::Brix::Reach
