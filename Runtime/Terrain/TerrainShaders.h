#pragma once
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"

class Shader;

/// Looks terrain shaders up by name. "Diffuse" replaces missing ones, and the first of them is reported.
class TerrainShaderFinder {
public:
    Shader* Find(const char* name);

private:
    bool m_HasReported = false;
};

/// The properties that several of the terrain's shaders have.
namespace TerrainProperty {
inline constinit StaticPropertyName mainTex("_MainTex"), color("_Color"), cutoff("_Cutoff"), wind("_Wind"),
    bendTree("_TerrainEngineBendTree");
}
