/*
 * Forwards the on/off state of a component to the engine, which holds it. The component's own
 * switch can be read and set, also by name, while the combined state with its game object can only
 * be read, and only from C++.
 */
#include "ScriptApi/Object/Behaviour.h"

namespace UlmarEngine {
namespace {
Native<bool(const Behaviour*)> getEnabled{"UlmarEngine.Behaviour::get_enabled"};
Native<void(Behaviour*, bool)> setEnabled{"UlmarEngine.Behaviour::set_enabled"};
Native<bool(const Behaviour*)> getIsActiveAndEnabled{"UlmarEngine.Behaviour::get_isActiveAndEnabled"};
} // namespace

void Behaviour::Describe(Description<Behaviour>& type) {
    type.Class<Component>("UlmarEngine.Behaviour");
    type.Property("enabled", &Behaviour::enabled, &Behaviour::SetEnabled);
}

// This is the component's own switch alone: it can be true while isActiveAndEnabled() is false
// because the game object is inactive.
bool Behaviour::enabled() const { return getEnabled(this); }
void Behaviour::SetEnabled(bool enabled) { setEnabled(this, enabled); }
bool Behaviour::isActiveAndEnabled() const { return getIsActiveAndEnabled(this); }

} // namespace UlmarEngine
