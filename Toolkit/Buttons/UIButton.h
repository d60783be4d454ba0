#pragma once
#include "Toolkit/Buttons/UIButtonColor.h"
namespace UlmarEngine {
class Sprite;
}

namespace UlmarEngine::Brix {

class EventDelegate;
class UI2DSprite;
class UISprite;

/// The clickable button: a colour and a sprite for each state, and handlers for a click. It is enabled while its
/// collider is. While one button's handlers run, no button takes a click.
class UIButton : public UIButtonColor {
public:
    static void Describe(Description<UIButton>& type);

    static inline Ref<UIButton> current; ///< whose handlers are running

    bool dragHighlight = false; ///< reacts to any touch that is dragged over it, not only to the one that pressed it
    // Without one, hovering shows the normal sprite, and the other states keep what is shown.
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
