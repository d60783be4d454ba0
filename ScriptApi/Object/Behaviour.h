#pragma once
#include "ScriptApi/Object/Component.h"

namespace UlmarEngine {

/// A component that can be switched off.
class Behaviour : public Component {
public:
    static void Describe(Description<Behaviour>& type);
    bool enabled() const;
    void SetEnabled(bool enabled);
    bool isActiveAndEnabled() const; ///< enabled, on a game object that is active with all above it
};

} // namespace UlmarEngine
