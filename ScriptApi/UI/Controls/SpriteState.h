#pragma once
#include "ScriptApi/Graphics/Sprite.h"

namespace UlmarEngine::UI {

/// Sprites of a selectable's states. The normal state, and any state whose sprite is null, shows the image's own
/// sprite.
struct SpriteState {
    static void Describe(Description<SpriteState>& type);

    Ref<Sprite> highlightedSprite, pressedSprite, disabledSprite;

    bool operator==(const SpriteState&) const = default;
};

} // namespace UlmarEngine::UI
