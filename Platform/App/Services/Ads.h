#pragma once
#include "Platform/App/ViewController.h"
#include <functional>
#include <string>

// Advertisements of the platform. No network brings any to this machine: a banner stays empty, and an interstitial has
// nothing to show, until a test says that one was loaded.

namespace App {
class BannerView : public View {
public:
    enum class Type : int { Banner, MediumRectangle };
    explicit BannerView(Type type = Type::Banner) : type(type) {}
    const Type type;

    std::function<void()> onLoad;
    std::function<void(const std::string& error)> onFail;
    std::function<bool(bool leavesApplication)> onActionBegin; // returning false forbids it
    std::function<void()> onActionEnd;

    Size SizeThatFits(Size parent) const override;
};

/// Covers the whole screen.
class Interstitial {
public:
    std::function<void()> onLoad, onUnload, onActionEnd;
    std::function<void(const std::string& error)> onFail;

    bool isLoaded = false;
    void PresentFrom(ViewController& controller); // the controller may be destroyed before Dismiss
    void Dismiss();                               // what its close button does

private:
    bool m_IsShown = false;
    ViewController m_Cover; // without a view: the advertising network would supply it
};
} // namespace App
