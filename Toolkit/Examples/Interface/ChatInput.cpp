#include "Toolkit/Examples/Interface/ChatInput.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Text/UIInput.h"
#include "Toolkit/Text/UILabel.h"
#include "Toolkit/Text/UITextList.h"

namespace UlmarEngine::Brix {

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

} // namespace UlmarEngine::Brix
