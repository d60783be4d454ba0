/*
 * Replaces a widget's content with the entry that the language table has for a key. Start, later
 * enables and the localize message all lead to OnLocalize, which settles the key, looks it up and
 * hands the result to SetValue. There the kind of widget decides what is changed.
 */
#include "Toolkit/Localization/UILocalize.h"
#include "ScriptApi/Object/Attributes.h"
#include "Toolkit/Buttons/UIButton.h"
#include "Toolkit/Images/UISprite.h"
#include "Toolkit/Localization/Localization.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UILocalize::Describe(Description<UILocalize>& type) {
    type.Class<ScriptBehaviour>("UILocalize", AddComponentMenu{"Brix/UI/Localize"});
    type.Field("key", &UILocalize::key);
    type.Property("value", nullptr, &UILocalize::SetValue);
    type.Method("Start", &UILocalize::Start);
    type.Method("OnEnable", &UILocalize::OnEnable);
    type.Method(FixedTexts::kLocalizeMessage, &UILocalize::OnLocalize);
}

void UILocalize::SetValue(const String& value) {
    if (String::IsNullOrEmpty(value)) return;
    const Ref<UIWidget> widget = GetComponent<UIWidget>();
    if (const Ref<UILabel> label = widget.As<UILabel>()) {
        const Ref<UIInput> input = BrixTools::FindInParents<UIInput>(gameObject());
        // Only the label that the input itself writes to gets default text; another label below
        // the same input is set directly.
        if (input && input->label == label)
            input->SetDefaultText(value);
        else
            label->SetText(value);
    } else if (const Ref<UISprite> sprite = widget.As<UISprite>()) {
        const Ref<UIButton> button = BrixTools::FindInParents<UIButton>(gameObject());
        if (button && button->tweenTarget == gameObject()) button->SetNormalSprite(value);
        sprite->SetSpriteName(value);
        sprite->MakePixelPerfect();
    }
}

void UILocalize::Start() {
    // The first OnEnable comes before Start and finds this flag unset, so the first lookup happens
    // here, once.
    mStarted = true;
    OnLocalize();
}

void UILocalize::OnEnable() {
    if (mStarted) OnLocalize(); // the language may have changed while the object was disabled
}

void UILocalize::OnLocalize() {
    // The adopted text stays in key, so a later language change looks up the same key and not the
    // translation shown by then.
    if (String::IsNullOrEmpty(key))
        if (const Ref<UILabel> label = GetComponent<UILabel>()) key = label->text();
    if (!String::IsNullOrEmpty(key)) SetValue(Localization::Get(key));
}

} // namespace UlmarEngine::Brix
