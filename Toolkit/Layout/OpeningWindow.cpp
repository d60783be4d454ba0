#include "Toolkit/Layout/OpeningWindow.h"
#include "Toolkit/Layout/UIRoot.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

static constexpr Vector4 kUpright{1, 0, 0, 1};

static Vector4 GetShape(const Ref<Transform>& space) {
    const Ref<UIRoot> root = BrixTools::FindInParents<UIRoot>(space);
    if (!root) return kUpright;
    const Matrix4x4 axes = root->transform()->worldToLocalMatrix() * space->localToWorldMatrix();
    return {axes.m00, axes.m10, axes.m01, axes.m11};
}

void OpeningWindow::Remember(const Ref<Transform>& space) {
    mSpace = space;
    mShape = GetShape(space);
    if (*mShape == kUpright) mShape.reset();
}

bool OpeningWindow::HasChanged(const Ref<Transform>& space) const {
    return mShape && mSpace == space && GetShape(space) != *mShape;
}

} // namespace UlmarEngine::Brix
