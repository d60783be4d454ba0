#pragma once
#include "ScriptApi/Graphics/Renderer.h"

namespace UlmarEngine {

/// Draws the mesh of the MeshFilter beside it.
class MeshRenderer : public Renderer {
public:
    static void Describe(Description<MeshRenderer>& type) { type.Class<Renderer>("UlmarEngine.MeshRenderer"); }
};

} // namespace UlmarEngine
