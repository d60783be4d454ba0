#include "ScriptApi/Services/Application.h"
#include "Toolkit/Controls/UIColorPicker.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Examples/Interface/ChatInput.h"
#include "Toolkit/Examples/Interface/LanguageSelection.h"
#include "Toolkit/Examples/Interface/SetColorPickerColor.h"
#include "Toolkit/Examples/Interface/Tutorial5.h"
#include "Toolkit/Examples/Interface/UISliderColors.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Text/UITextList.h"
#include "Toolkit/Tweens/UITweener.h"

namespace UlmarEngine::Brix {

// --- ChatInput

void ChatInput::Describe(Description<ChatInput>& type) {
    type.Class<ScriptBehaviour>("ChatInput");
    type.Field("textList", &ChatInput::textList);
    type.Field("fillWithDummyData", &ChatInput::fillWithDummyData);
    type.Method("Start", &ChatInput::Start);
    type.Method("OnSubmit", &ChatInput::OnSubmit);
}

void ChatInput::Start() {
    constexpr int kDummyLines = 30;
    mInput = GetComponent<UIInput>();
    if (mInput && mInput->label) mInput->label->SetMaxLineCount(1);
    if (!fillWithDummyData || !textList) return;
    for (int i = 0; i < kDummyLines; ++i)
        textList->Add(Format("{0}This is line number {1}[-]", i % 2 == 0 ? "[FFFFFF]" : "[AAAAAA]", i));
}

void ChatInput::OnSubmit() {
    if (!textList || !mInput) return;
    const String text = BrixText::StripSymbols(mInput->value());
    if (String::IsNullOrEmpty(text)) return;
    textList->Add(text);
    mInput->SetValue("");
    mInput->SetIsSelected(false);
}

// --- LanguageSelection

void LanguageSelection::Describe(Description<LanguageSelection>& type) {
    type.Class<ScriptBehaviour>("LanguageSelection");
    type.Method("Awake", &LanguageSelection::Awake);
    type.Method("Start", &LanguageSelection::Start);
    type.Method("Refresh", &LanguageSelection::Refresh);
    type.Method("OnPicked", &LanguageSelection::OnPicked);
}

void LanguageSelection::Awake() {
    mList = GetComponent<UIPopupList>();
    Refresh();
}

void LanguageSelection::Start() {
    if (mList) EventDelegate::Add(mList->onChange, {this, &LanguageSelection::OnPicked});
}

void LanguageSelection::OnPicked() { Localization::SetLanguage(UIPopupList::current->value()); }

void LanguageSelection::Refresh() {
    if (!mList || Localization::knownLanguages().empty()) return;
    mList->Clear();
    for (const String& language : Localization::knownLanguages()) mList->AddItem(language);
    mList->SetValue(Localization::language());
}

// --- UISliderColors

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
    const float position = (mBar ? mBar->value() : mSprite->fillAmount()) * float(last);
    const int index = Mathf::Clamp(Mathf::FloorToInt(position), 0, last);
    Color color = Color::Lerp(colors[index], colors[Mathf::Min(index + 1, last)], position - float(index));
    color.a = sprite->alpha();
    sprite->SetColor(color);
}

// --- SetColorPickerColor

void SetColorPickerColor::Describe(Description<SetColorPickerColor>& type) {
    type.Class<ScriptBehaviour>("SetColorPickerColor");
    type.Method("SetToCurrent", &SetColorPickerColor::SetToCurrent);
}

void SetColorPickerColor::SetToCurrent() {
    if (!mWidget) mWidget = GetComponent<UIWidget>();
    if (mWidget && UIColorPicker::current) mWidget->SetColor(UIColorPicker::current->value);
}

// --- Tutorial5

void Tutorial5::Describe(Description<Tutorial5>& type) {
    type.Class<ScriptBehaviour>("Tutorial5");
    type.Method("SetDurationToCurrentProgress", &Tutorial5::SetDurationToCurrentProgress);
}

void Tutorial5::SetDurationToCurrentProgress() {
    constexpr float kSlowest = 2, kFastest = 0.5f; // seconds
    if (!UIProgressBar::current) return;
    for (const Ref<UITweener>& tween : GetComponentsInChildren<UITweener>())
        tween->duration = Mathf::Lerp(kSlowest, kFastest, UIProgressBar::current->value());
}

} // namespace UlmarEngine::Brix
