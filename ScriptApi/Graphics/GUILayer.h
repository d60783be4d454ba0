#pragma once
#include "ScriptApi/Graphics/GUIElement.h"

namespace UlmarEngine {

/// Lets its camera draw GUI elements over the scene.
class GUILayer : public Behaviour {
public:
    static void Describe(Description<GUILayer>& type);
    Ref<GUIElement> HitTest(const Vector3& screenPosition) const; ///< the topmost element at that pixel, or null
};

} // namespace UlmarEngine
