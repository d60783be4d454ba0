#include "Classes/Ads/UlmarADBanner.h"
#include "Classes/PluginBase/LifeCycleListener.h"
#include "Classes/UlmarAppController.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Screen/Shell.h"
#include <cstdio>
#include <utility>

UlmarADBanner::UlmarADBanner(App::View& parent, int layout, App::BannerView::Type type)
    : m_View(type),
      m_BannerLayout(layout) {
    m_View.SetContentScale(App::GetMainScreen().GetScale());
    m_View.SetBounds(parent.GetBounds());
    m_View.flexible = true;
    m_View.onActionBegin = [this](bool leavesApplication) {
        if (!leavesApplication && !std::exchange(m_CoversGame, true)) GetAppController()->CoverGame();
        return true;
    };
    m_View.onActionEnd = [this] {
        UlmarUpdateOrientation();
        UncoverGame();
        EngineADBannerActionFinished();
    };
    m_View.onLoad = EngineADBannerLoaded;
    m_View.onFail = [this](const std::string& error) {
        printf("ADBannerView error: %s\n", error.c_str());
        ShowBanner(false);
    };
    parent.AddSubview(m_View);
    LayoutBannerImpl();
    App::Observe(kUlmarViewWillRotate, this, [this](const App::Notification&) { m_View.hidden = true; });
    App::Observe(kUlmarViewDidRotate, this, [this](const App::Notification&) {
        if (m_ShowingBanner) m_View.hidden = false;
        LayoutBannerImpl();
    });
    EngineRegisterTouchView(m_View, 1); // the game also gets the touches that the banner doesn't use
}

UlmarADBanner::~UlmarADBanner() {
    UncoverGame();
    App::StopObserving(this);
    EngineUnregisterTouchView(m_View);
}

void UlmarADBanner::UncoverGame() {
    if (std::exchange(m_CoversGame, false) && GetAppController()) GetAppController()->UncoverGame();
}

void UlmarADBanner::LayoutBanner(int layout) {
    m_BannerLayout = layout;
    LayoutBannerImpl();
}

void UlmarADBanner::PositionForUserLayout(App::Point center) {
    m_UserLayoutCenter = center;
    LayoutBannerImpl();
}

void UlmarADBanner::ShowBanner(bool show) {
    m_View.hidden = false;
    m_ShowingBanner = show;
    LayoutBannerImpl();
}

enum Place { kStart, kEnd, kMiddle, kManualPlace };

static double PlaceCenter(int place, double room, double size, double manual) {
    switch (place & 3) {
    case kStart: return size / 2;
    case kEnd: return room - size / 2;
    case kMiddle: return room / 2;
    default: return manual;
    }
}

double UlmarADBanner::LayoutX(double parentWidth, double width) const {
    const int place = !IsRectangle()              ? int(kMiddle)
                      : m_BannerLayout == kManual ? int(kManualPlace)
                                                  : m_BannerLayout >> 2;
    return PlaceCenter(place, parentWidth, width, m_UserLayoutCenter.x);
}

double UlmarADBanner::LayoutY(double parentHeight, double height) const {
    if (!m_ShowingBanner) return parentHeight + height; // out of sight, below the lower edge
    const int place = m_BannerLayout == kManual ? int(kManualPlace)
                      : IsRectangle()           ? m_BannerLayout
                                                : m_BannerLayout & 1;
    return PlaceCenter(place, parentHeight, height, m_UserLayoutCenter.y);
}

void UlmarADBanner::LayoutBannerImpl() {
    App::View* parent = m_View.GetParent();
    if (!parent) return;
    const App::Size room = parent->GetBounds().GetSize(), size = m_View.SizeThatFits(room);
    m_View.SetCenter({LayoutX(room.width, size.width), LayoutY(room.height, size.height)});
    const App::Rect bounds = m_View.GetBounds();
    m_View.SetBounds({bounds.x, bounds.y, size.width, size.height});
    parent->SetNeedsLayout();
}
