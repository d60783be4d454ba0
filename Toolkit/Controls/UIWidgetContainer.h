#pragma once
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

/// Marks a control that is made of widgets, so that tools can treat it as one piece.
class UIWidgetContainer : public ScriptBehaviour {
public:
    static void Describe(Description<UIWidgetContainer>& type) { type.Class<ScriptBehaviour>("UIWidgetContainer"); }
};

} // namespace UlmarEngine::Brix
