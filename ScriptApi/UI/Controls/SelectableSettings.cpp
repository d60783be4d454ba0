/*
 * Describes the value types and the class that hold a Selectable's settings, and supplies the
 * default colours and their comparison. The quoted names are independent of the C++ members, which
 * can be renamed without changing the description. ColorBlock, SpriteState and Navigation are
 * structs that a control holds by value, while AnimationTriggers is a class held by reference.
 */
#include "ScriptApi/UI/Controls/Selectable.h"

namespace UlmarEngine::UI {

void ColorBlock::Describe(Description<ColorBlock>& type) {
    type.Struct("UlmarEngine.UI.ColorBlock", Serializable());
    type.Field("m_NormalColor", &ColorBlock::normalColor);
    type.Field("m_HighlightedColor", &ColorBlock::highlightedColor);
    type.Field("m_PressedColor", &ColorBlock::pressedColor);
    type.Field("m_DisabledColor", &ColorBlock::disabledColor);
    type.Field("m_ColorMultiplier", &ColorBlock::colorMultiplier);
    type.Field("m_FadeDuration", &ColorBlock::fadeDuration);
}

ColorBlock ColorBlock::defaultColorBlock() {
    // Pressed and Disabled share the same grey, 200/255 or about 0.78, and differ only in alpha:
    // 128 makes the disabled look half transparent.
    return {.normalColor = Color32{255, 255, 255, 255},
            .highlightedColor = Color32{245, 245, 245, 255},
            .pressedColor = Color32{200, 200, 200, 255},
            .disabledColor = Color32{200, 200, 200, 128},
            .colorMultiplier = 1,
            .fadeDuration = 0.1f};
}

bool ColorBlock::Equals(const ColorBlock& other) const {
    // Compares the six described members. A new member has to be added here as well, or two blocks
    // that differ only in it count as equal.
    return normalColor.Equals(other.normalColor) && highlightedColor.Equals(other.highlightedColor) &&
           pressedColor.Equals(other.pressedColor) && disabledColor.Equals(other.disabledColor) &&
           AreEqual(colorMultiplier, other.colorMultiplier) && AreEqual(fadeDuration, other.fadeDuration);
}

void SpriteState::Describe(Description<SpriteState>& type) {
    type.Struct("UlmarEngine.UI.SpriteState", Serializable());
    type.Field("m_HighlightedSprite", &SpriteState::highlightedSprite);
    type.Field("m_PressedSprite", &SpriteState::pressedSprite);
    type.Field("m_DisabledSprite", &SpriteState::disabledSprite);
}

void AnimationTriggers::Describe(Description<AnimationTriggers>& type) {
    type.Class<ScriptObject>("UlmarEngine.UI.AnimationTriggers", Serializable());
    type.Field("m_NormalTrigger", &AnimationTriggers::normalTrigger);
    type.Field("m_HighlightedTrigger", &AnimationTriggers::highlightedTrigger);
    type.Field("m_PressedTrigger", &AnimationTriggers::pressedTrigger);
    type.Field("m_DisabledTrigger", &AnimationTriggers::disabledTrigger);
}

void Navigation::Describe(Description<Navigation>& type) {
    type.Struct("UlmarEngine.UI.Navigation", Serializable());
    type.Field("m_Mode", &Navigation::mode);
    // Selectable reads these four neighbours only in Explicit mode.
    type.Field("m_SelectOnUp", &Navigation::selectOnUp);
    type.Field("m_SelectOnDown", &Navigation::selectOnDown);
    type.Field("m_SelectOnLeft", &Navigation::selectOnLeft);
    type.Field("m_SelectOnRight", &Navigation::selectOnRight);
}

} // namespace UlmarEngine::UI
