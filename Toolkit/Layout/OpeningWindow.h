#pragma once
#include "ScriptApi/Math/Vector4.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

/// Tells things that are laid out only once to do that again while their window is being scaled or turned. It is open
/// once it is as large as its root and upright, or has come to rest in another shape.
class OpeningWindow {
public:
    void Remember(const Ref<Transform>& space);         ///< after something in that space has been laid out
    bool HasChanged(const Ref<Transform>& space) const; ///< false if the thing has moved to another one since
    bool IsOpen() const;

private:
    Ref<Transform> mSpace;
    Vector4 mShape;        ///< the window's axes, in its root's space
    float mChangeTime = 0; ///< when it had that shape first
};

} // namespace UlmarEngine::Brix
