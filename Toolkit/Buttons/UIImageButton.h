#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UISprite;

/// The older, simpler button: it swaps a sprite by hover and press. Names that the atlas lacks are passed over.
class UIImageButton : public ScriptBehaviour {
public:
    static void Describe(Description<UIImageButton>& type);

    Ref<UISprite> target; ///< the first one here or below when null
    String normalSprite, hoverSprite, pressedSprite, disabledSprite;
    bool pixelSnap = true; ///< the widget takes the size of each new sprite

    bool isEnabled() const; ///< its 3D collider is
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
