#include "Toolkit/Layout/OpeningWindow.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

static constexpr Vector4 kUpright{1, 0, 0, 1};

static Vector4 GetShape(const Ref<Transform>& space) {
    const Ref<UIRoot> root = BrixTools::FindInParents<UIRoot>(space);
    if (!root) return kUpright;
    const Matrix4x4 axes = root->transform()->worldToLocalMatrix() * space->localToWorldMatrix();
    return {axes.m00, axes.m10, axes.m01, axes.m11};
}

void OpeningWindow::Remember(const Ref<Transform>& space) {
    const Vector4 shape = GetShape(space);
    if (mSpace == space && mShape == shape) return;
    mSpace = space;
    mShape = shape;
    mChangeTime = RealTime::time();
}

bool OpeningWindow::HasChanged(const Ref<Transform>& space) const {
    return !IsOpen() && mSpace == space && GetShape(space) != mShape;
}

bool OpeningWindow::IsOpen() const {
    constexpr float kSecondsAtRest = 0.5f; // longer than a tween usually waits before it starts
    return mShape == kUpright || RealTime::time() - mChangeTime > kSecondsAtRest;
}

} // namespace UlmarEngine::Brix
