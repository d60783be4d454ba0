#include "Toolkit/Scrolling/UICenterOnClick.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Scrolling/UICenterOnChild.h"
#include "Toolkit/Scrolling/UIScrollView.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UICenterOnClick::Describe(Description<UICenterOnClick>& type) {
    type.Class<ScriptBehaviour>("UICenterOnClick");
    type.Method("OnClick", &UICenterOnClick::OnClick);
}

void UICenterOnClick::OnClick() {
    constexpr float kSpringStrength = 6;
    if (const Ref<UICenterOnChild> centering = BrixTools::FindInParents<UICenterOnChild>(gameObject())) {
        if (centering->enabled()) centering->CenterOn(transform());
        return;
    }
    const Ref<UIPanel> panel = BrixTools::FindInParents<UIPanel>(gameObject());
    if (!panel || panel->clipping() == UIPanel::Clipping::None) return;
    const Ref<UIScrollView> view = panel->GetComponent<UIScrollView>();
    if (view) UICenterOnChild::BringToMiddle(*view, transform()->position(), kSpringStrength);
}

} // namespace UlmarEngine::Brix
