#include "Platform/App/Services/Ads.h"
#include <utility>

namespace App {
Size BannerView::SizeThatFits(Size parent) const {
    if (type == Type::MediumRectangle) return {300, 250};
    bool tablet = std::min(parent.width, parent.height) >= 768;
    return {parent.width, tablet ? 66.0 : parent.width > parent.height ? 32.0 : 50.0};
}

void Interstitial::PresentFrom(ViewController& controller) {
    if (!isLoaded || std::exchange(m_IsShown, true)) return;
    controller.Present(m_Cover);
}

void Interstitial::Dismiss() {
    if (!std::exchange(m_IsShown, false)) return;
    isLoaded = false;
    if (ViewController* presenter = m_Cover.GetPresenter()) presenter->Dismiss();
    if (onActionEnd) onActionEnd();
    if (onUnload) onUnload();
}
} // namespace App
