#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UISprite;

/// An older, simpler button, which shows another sprite while hovered or pressed. Names that the atlas lacks are
/// ignored.
class UIImageButton : public ScriptBehaviour {
public:
    static void Describe(Description<UIImageButton>& type);

    Ref<UISprite> target; ///< by default the first one on this game object or below it
    String normalSprite, hoverSprite, pressedSprite, disabledSprite;
    bool pixelSnap = true; ///< the widget takes the size of each new sprite

    bool isEnabled() const; ///< true while the 3D collider is enabled
    void SetIsEnabled(bool value);

private:
    void OnEnable();
    void OnValidate();
    void OnHover(bool isOver);
    void OnPress(bool pressed);
    void UpdateImage();
    void SetSprite(const String& sprite);
};

} // namespace UlmarEngine::Brix
