#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"

class Shader;

/// Refers to the shaders that belong to the game although no level refers to them. Nothing reads the list: the
/// reference alone keeps them in the game.
class GraphicsSettings : public GlobalGameManager {
    ENGINE_CLASS(GraphicsSettings, GlobalGameManager, 30)

    Vector<PPtr<Shader>, MemLabel::Renderer> m_AlwaysIncludedShaders;
};
