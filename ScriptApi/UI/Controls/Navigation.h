#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::UI {

class Selectable;

/// Where the arrow keys move the selection from a selectable.
struct Navigation {
    static void Describe(Description<Navigation>& type);
    /// Horizontal and Vertical are bits, which Automatic combines: along those axes the nearest selectable is selected.
    enum class Mode { None, Horizontal, Vertical, Automatic, Explicit };
    static Navigation defaultNavigation() { return {Mode::Automatic, {}, {}, {}, {}}; }

    Mode mode = Mode::None;
    Ref<Selectable> selectOnUp, selectOnDown, selectOnLeft, selectOnRight; ///< used by Mode::Explicit

    bool operator==(const Navigation&) const = default;
};

} // namespace UlmarEngine::UI
