#pragma once
#include "Toolkit/Buttons/UIKeyNavigation.h"

namespace UlmarEngine::Brix {

/// Key navigation as older scenes store it, with components instead of game objects as neighbours.
class UIButtonKeys : public UIKeyNavigation {
public:
    static void Describe(Description<UIButtonKeys>& type);

    Ref<UIButtonKeys> selectOnClick, selectOnUp, selectOnDown, selectOnLeft, selectOnRight;

    void Upgrade(); ///< moves the neighbours to those fields of the base that are empty

protected:
    void OnEnable() override;
};

} // namespace UlmarEngine::Brix
