#pragma once
#include "Runtime/Camera/Loops/RenderObjectData.h"

// Draws with one shader in place of every material's (see ShaderReplacement), from the current camera, unlit and front
// to back. This is how depth textures are made.

void RenderSceneShaderReplacement(std::span<const VisibleNode> nodes, Shader& replacement, const char* tag);
void RenderSceneShaderReplacement(std::span<const RenderObjectData> objects, Shader& replacement, const char* tag);

constexpr const char* kRenderTypeTag = "RenderType"; // by which the depth shaders choose their sub-shaders
