#pragma once
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

class UIRoot;

/// Returns the area that UIAnchor and UIStretch refer to: the bounds of the container's widget, or else its panel's
/// visible area, or else the bounds of all widgets below it. Bounds are relative to `space`; a panel's area is in local
/// space.
Rect GetContainerRect(const Ref<GameObject>& container, const Ref<Transform>& space, const Ref<UIRoot>& root);

} // namespace UlmarEngine::Brix
