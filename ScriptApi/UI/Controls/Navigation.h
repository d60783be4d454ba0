#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::UI {

class Selectable;

/// Where the keys move the selection from a selectable.
struct Navigation {
    static void Describe(Description<Navigation>& type);
    /// Horizontal and Vertical are bits: along those axes the nearest selectable is searched for.
    enum class Mode { None, Horizontal, Vertical, Automatic, Explicit };
    static Navigation defaultNavigation() { return {Mode::Automatic, {}, {}, {}, {}}; }

    Mode mode = Mode::None;
    Ref<Selectable> selectOnUp, selectOnDown, selectOnLeft, selectOnRight; ///< for Explicit

    bool operator==(const Navigation&) const = default;
};

} // namespace UlmarEngine::UI
