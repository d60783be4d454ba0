/*
 * Chooses banner sizes, and lets an interstitial show once for each load: dismissing it clears
 * isLoaded.
 */
#include "Platform/App/Services/Ads.h"
#include <utility>

namespace App {
// In points. Banners are as wide as their parent, and only their heights differ.
constexpr Size kMediumRectangle = {300, 250};
constexpr double kUprightHeight = 50, kLandscapeHeight = 32, kTabletHeight = 66;
constexpr double kNarrowestTablet = 768;

Size BannerView::SizeThatFits(Size parent) const {
    if (type == Type::MediumRectangle) return kMediumRectangle;
    // The smaller side decides, so a tablet of 1024 x 768 gets the same height after a turn.
    if (std::min(parent.width, parent.height) >= kNarrowestTablet) return {parent.width, kTabletHeight};
    return {parent.width, parent.width > parent.height ? kLandscapeHeight : kUprightHeight};
}

void Interstitial::PresentFrom(ViewController& controller) {
    if (!isLoaded || std::exchange(m_IsShown, true)) return;
    controller.Present(m_Cover);
}

void Interstitial::Dismiss() {
    if (!std::exchange(m_IsShown, false)) return;
    // Cleared before the callbacks, so that one of them can set it again for the next
    // advertisement.
    isLoaded = false;
    if (ViewController* presenter = m_Cover.GetPresenter()) presenter->Dismiss();
    if (onActionEnd) onActionEnd();
    if (onUnload) onUnload();
}
} // namespace App
