#pragma once
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// An image or a text that a GUILayer draws over what its camera shows.
class GUIElement : public Behaviour {
public:
    static void Describe(Description<GUIElement>& type) { type.Class<Behaviour>("UlmarEngine.GUIElement"); }
};

} // namespace UlmarEngine
