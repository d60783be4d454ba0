#pragma once
#include "ScriptApi/Math/Ray.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

class Camera : public Behaviour {
public:
    static void Describe(Description<Camera>& type);
    Ray ScreenPointToRay(const Vector3& position) const; ///< in pixels
};

} // namespace UlmarEngine
