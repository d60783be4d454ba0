#pragma once
#include "ScriptApi/UI/Effects/BaseVertexEffect.h"

namespace UlmarEngine::UI {

/// Passes each vertex's position, in the graphic's local space, to the shader as the second texture coordinate.
class PositionAsUV1 : public BaseVertexEffect {
public:
    static void Describe(Description<PositionAsUV1>& type);
    void ModifyVertices(List<UIVertex>& verts) override;
};

} // namespace UlmarEngine::UI
