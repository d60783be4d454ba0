#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"

class Shader;

/// Names the shaders that belong to the game although no level refers to them. Being referred to by a global manager
/// is all that happens to them.
class GraphicsSettings : public GlobalGameManager {
    ENGINE_CLASS(GraphicsSettings, GlobalGameManager, 30)

    Vector<PPtr<Shader>, MemLabel::Renderer> m_AlwaysIncludedShaders;
};
