#pragma once
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {

/// A light of the scene. Its kind, its range and the like are stored with the level.
class Light : public Behaviour {
public:
    static void Describe(Description<Light>& type);
    Color color() const;
    void SetColor(const Color& color); ///< a darker one dims the light
};

} // namespace UlmarEngine
