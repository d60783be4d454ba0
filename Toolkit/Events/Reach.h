#pragma once
#include "ScriptApi/Object/GameObject.h"

/// What keys and pads can reach. A pointer that is on the screen needs none of this: its ray hits what lies on top.
namespace UlmarEngine::Brix::Reach {

/// Whether the first object is drawn over the other one, by a later camera or in a higher panel.
bool IsAbove(const Ref<GameObject>& go, const Ref<GameObject>& other);
/// Whether the object, or a window around it, has faded out or has been scaled to zero.
bool IsHidden(const Ref<GameObject>& go);
/// Whether the object is hidden, or something touchable lies over it, such as a dialogue. What a list has scrolled out
/// is only covered with the list.
bool IsOutOfReach(const Ref<GameObject>& go);

} // namespace UlmarEngine::Brix::Reach
