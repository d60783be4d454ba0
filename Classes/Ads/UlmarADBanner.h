#pragma once
#include "Platform/App/Services/Ads.h"

/// An advertisement over the game: a strip across the screen, or a rectangle at any place. Off the screen until
/// ShowBanner. The game is paused while the user follows the advertisement.
class UlmarADBanner {
public:
    /// Bits 0 and 1 are the vertical place (0 top, 1 bottom, 2 middle, 3 manual), bits 2 and 3 the horizontal one (0
    /// left, 1 right, 2 middle, 3 manual), which only rectangles have: strips lie at the top or at the bottom.
    static constexpr int kManual = -1; // manual place in both directions

    UlmarADBanner(App::View& parent, int layout, App::BannerView::Type type = App::BannerView::Type::Banner);
    ~UlmarADBanner();

    void LayoutBanner(int layout);
    void PositionForUserLayout(App::Point center); // for manual layouts
    void ShowBanner(bool show);
    bool IsAdVisible() const { return m_ShowingBanner; }
    App::BannerView& GetView() { return m_View; }

private:
    void UncoverGame();
    void LayoutBannerImpl();
    double LayoutX(double parentWidth, double width) const;
    double LayoutY(double parentHeight, double height) const;
    bool IsRectangle() const { return m_View.type == App::BannerView::Type::MediumRectangle; }

    App::BannerView m_View;
    int m_BannerLayout;
    bool m_ShowingBanner = false;
    bool m_CoversGame = false; // while the user follows the advertisement inside the application
    App::Point m_UserLayoutCenter;
};
