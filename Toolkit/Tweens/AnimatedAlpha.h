#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIPanel;
class UIWidget;

/// Lets an animation clip fade a widget or a panel: the clip drives the field, which is applied every frame.
class AnimatedAlpha : public ScriptBehaviour {
public:
    static void Describe(Description<AnimatedAlpha>& type);

    float alpha = 1;

private:
    void OnEnable();
    void LateUpdate();

    Ref<UIWidget> mWidget;
    Ref<UIPanel> mPanel;
};

} // namespace UlmarEngine::Brix
