#pragma once
#include "Toolkit/Buttons/UIKeyNavigation.h"

namespace UlmarEngine::Brix {

/// Key navigation as older scenes store it: the neighbours are components, not game objects.
class UIButtonKeys : public UIKeyNavigation {
public:
    static void Describe(Description<UIButtonKeys>& type);

    Ref<UIButtonKeys> selectOnClick, selectOnUp, selectOnDown, selectOnLeft, selectOnRight;

    void Upgrade(); ///< moves these into the fields of the base that are still empty

protected:
    void OnEnable() override;
};

} // namespace UlmarEngine::Brix
