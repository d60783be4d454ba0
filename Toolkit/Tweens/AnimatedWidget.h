#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIWidget;

/// Lets an animation clip resize a widget: the clip drives the fields, which are applied every frame.
class AnimatedWidget : public ScriptBehaviour {
public:
    static void Describe(Description<AnimatedWidget>& type);

    float width = 1, height = 1;

private:
    void OnEnable();
    void LateUpdate();

    Ref<UIWidget> mWidget;
};

} // namespace UlmarEngine::Brix
