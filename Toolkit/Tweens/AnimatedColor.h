#pragma once
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIWidget;

/// Lets an animation clip tint a widget: the clip drives the field, which is applied every frame.
class AnimatedColor : public ScriptBehaviour {
public:
    static void Describe(Description<AnimatedColor>& type);

    Color color = Color::white();

private:
    void OnEnable();
    void LateUpdate();

    Ref<UIWidget> mWidget;
};

} // namespace UlmarEngine::Brix
