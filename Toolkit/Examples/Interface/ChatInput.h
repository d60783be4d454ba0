#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIInput;
class UITextList;

/// Adds what is submitted in the input field beside it to a text list, without its markup.
class ChatInput : public ScriptBehaviour {
public:
    static void Describe(Description<ChatInput>& type);

    Ref<UITextList> textList;
    bool fillWithDummyData = false;

    void OnSubmit();

private:
    void Start();

    Ref<UIInput> mInput;
};

} // namespace UlmarEngine::Brix
