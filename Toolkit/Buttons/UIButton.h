#pragma once
#include "Toolkit/Buttons/UIButtonColor.h"
namespace UlmarEngine {
class Sprite;
}

namespace UlmarEngine::Brix {

class EventDelegate;
class UI2DSprite;
class UISprite;

/// A clickable button with a colour and a sprite for each state. It is enabled while its collider is. While one
/// button's handlers run, all buttons ignore clicks.
class UIButton : public UIButtonColor {
public:
    static void Describe(Description<UIButton>& type);

    static inline Ref<UIButton> current; ///< the button whose handlers are running

    bool dragHighlight = false; ///< also reacts to touches that pressed something else and are dragged over it
    // Without a sprite of its own, State::Hover shows the normal one, and the other states keep the one that is shown.
    String hoverSprite, pressedSprite, disabledSprite;
    Ref<Sprite> hoverSprite2D, pressedSprite2D, disabledSprite2D;
    bool pixelSnap = false; ///< the widget takes the size of each new sprite
    List<Ref<EventDelegate>> onClick;

    bool isEnabled() const override;
    void SetIsEnabled(bool value) override;
    using UIButtonColor::SetState;
    void SetState(State state, bool immediate) override;

    String normalSprite();
    void SetNormalSprite(const String& name);
    Ref<Sprite> normalSprite2D();
    void SetNormalSprite2D(const Ref<Sprite>& sprite);

protected:
    void OnInit() override;
    void OnEnable() override;
    void OnDragOver() override;
    void OnDragOut() override;
    virtual void OnClick();
    void SetSprite(const String& sp);
    void SetSprite(const Ref<Sprite>& sp);

private:
    bool FollowsDrag() const;

    Ref<UISprite> mSprite;
    Ref<UI2DSprite> mSprite2D;
    String mNormalSprite;
    Ref<Sprite> mNormalSprite2D;
};

} // namespace UlmarEngine::Brix
