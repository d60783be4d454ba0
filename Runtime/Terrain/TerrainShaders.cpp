#include "Runtime/Terrain/TerrainShaders.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Shaders/Shader.h"
#include <utility>

Shader* TerrainShaderFinder::Find(const char* name) {
    if (Shader* shader = Shader::Find(name)) return shader;
    if (!std::exchange(m_HasReported, true))
        ReportError("Unable to find shaders used for the terrain engine. Please include Nature/Terrain/Diffuse shader "
                    "in Graphics settings.");
    return Shader::Find("Diffuse");
}
