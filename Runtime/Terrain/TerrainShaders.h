#pragma once
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"

class Shader;

/// Looks terrain shaders up by name. "Diffuse" stands in for those that are missing, with one report for all.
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
