#pragma once
#include "ScriptApi/Graphics/ICanvasRaycastFilter.h"

namespace UlmarEngine {

/// Settings for all of the user interface below it.
class CanvasGroup : public Component, public ICanvasRaycastFilter {
public:
    static void Describe(Description<CanvasGroup>& type);
    bool interactable() const;
    bool blocksRaycasts() const;
    bool ignoreParentGroups() const;
    bool IsRaycastLocationValid(const Vector2& /*sp*/, const Ref<Camera>& /*eventCamera*/) const override {
        return blocksRaycasts();
    }
};

} // namespace UlmarEngine
