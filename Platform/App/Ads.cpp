/*
 * Computes banner sizes, and shows an interstitial as an empty cover that one controller presents
 * until Dismiss.
 */
#include "Platform/App/Ads.h"
#include "Platform/App/ViewController.h"
#include <utility>

namespace App {
Size BannerView::SizeThatFits(Size parent) const {
    if (type == Type::MediumRectangle) return {300, 250};
    // The shorter side decides, so turning the device changes nothing here: 768 by 1024 gives 66,
    // while 320 by 480 gives 50 and 480 by 320 gives 32.
    bool tablet = std::min(parent.width, parent.height) >= 768;
    return {parent.width, tablet ? 66.0 : parent.width > parent.height ? 32.0 : 50.0};
}

static ViewController& GetCover() {
    static ViewController s_Cover; // its picture would be the network's
    return s_Cover;
}

void Interstitial::PresentFrom(ViewController& controller) {
    if (!isLoaded || m_Presenter) return;
    m_Presenter = &controller;
    controller.Present(GetCover());
}

void Interstitial::Dismiss() {
    // Emptied before the callbacks run, so a Dismiss from inside them returns at the check below.
    ViewController* presenter = std::exchange(m_Presenter, nullptr);
    if (!presenter) return;
    isLoaded = false;
    presenter->Dismiss();
    if (onActionEnd) onActionEnd();
    if (onUnload) onUnload();
}
} // namespace App
