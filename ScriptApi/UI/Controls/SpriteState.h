#pragma once
#include "ScriptApi/Graphics/Sprite.h"

namespace UlmarEngine::UI {

/// The sprites of a selectable's states. The normal state, and any without one, shows the image's own.
struct SpriteState {
    static void Describe(Description<SpriteState>& type);

    Ref<Sprite> highlightedSprite, pressedSprite, disabledSprite;

    bool operator==(const SpriteState&) const = default;
};

} // namespace UlmarEngine::UI
