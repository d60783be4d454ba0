#pragma once
#include "ScriptApi/Math/Vector4.h"
#include "ScriptApi/Object/Transform.h"
#include <optional>

namespace UlmarEngine::Brix {

/// Tells things that are laid out only once to do that again while their window is being scaled or turned. They have
/// the right size and place once it is as large as its root, and upright.
class OpeningWindow {
public:
    void Remember(const Ref<Transform>& space);         ///< after something in that space has been laid out
    bool HasChanged(const Ref<Transform>& space) const; ///< false if the thing has moved to another one since
    bool IsOpen() const { return !mShape; }

private:
    Ref<Transform> mSpace;
    std::optional<Vector4> mShape; ///< the window's axes, in its root's space; none once it is open
};

} // namespace UlmarEngine::Brix
