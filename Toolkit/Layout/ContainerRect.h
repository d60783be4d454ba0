#pragma once
#include "ScriptApi/Math/Rect.h"
#include "ScriptApi/Object/Transform.h"

namespace UlmarEngine::Brix {

class UIRoot;

/// What UIAnchor and UIStretch go by: the bounds of the container's widget, or else its panel's visible area, or else
/// the bounds of all widgets below it. Bounds are relative to `space`; a panel's area is in the panel's own.
Rect GetContainerRect(const Ref<GameObject>& container, const Ref<Transform>& space, const Ref<UIRoot>& root);

} // namespace UlmarEngine::Brix
