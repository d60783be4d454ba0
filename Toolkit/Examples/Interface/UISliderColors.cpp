/*
 * Blends the two colours nearest to the current value of the bar, or fill amount of the sprite,
 * and writes the result to the target sprite on each update.
 */
#include "Toolkit/Examples/Interface/UISliderColors.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Images/UISprite.h"

namespace UlmarEngine::Brix {

void UISliderColors::Describe(Description<UISliderColors>& type) {
    type.Class<ScriptBehaviour>("UISliderColors");
    type.Field("sprite", &UISliderColors::sprite);
    type.Field("colors", &UISliderColors::colors);
    type.Method("Start", &UISliderColors::Start);
    type.Method("Update", &UISliderColors::Update);
}

void UISliderColors::Start() {
    mBar = GetComponent<UIProgressBar>();
    mSprite = GetComponent<UIBasicSprite>();
    Update();
}

void UISliderColors::Update() {
    if (!sprite || colors.empty() || (!mBar && !mSprite)) return;
    const int last = colors.Count() - 1;
    // With three colours, a value of 0.75 gives position 1.5, so index is 1 and the result lies
    // halfway between colors[1] and colors[2].
    const float position = (mBar ? mBar->value() : mSprite->fillAmount()) * float(last);
    const int index = Mathf::Clamp(Mathf::FloorToInt(position), 0, last);
    Color color = Color::Lerp(colors[index], colors[Mathf::Min(index + 1, last)], position - float(index));
    color.a = sprite->alpha();
    sprite->SetColor(color);
}

} // namespace UlmarEngine::Brix
