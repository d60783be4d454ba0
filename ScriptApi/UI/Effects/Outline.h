#pragma once
#include "ScriptApi/UI/Effects/Shadow.h"

namespace UlmarEngine::UI {

/// Draws an outline as four shadows, one along each diagonal.
class Outline : public Shadow {
public:
    static void Describe(Description<Outline>& type);
    void ModifyVertices(List<UIVertex>& verts) override;
};

} // namespace UlmarEngine::UI
