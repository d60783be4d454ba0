#pragma once
#include "Packer/Shaders/Dialects.h"

/// Metal has no global variables, so a stage's GLSL becomes the members of one structure, "xlatMtlProgram". The entry
/// function "xlatMtlMain" fills that from its inputs, uniforms and textures, calls vertex() or fragment(), and copies
/// the results out. The device can't ask a Metal function what it reads: the statements tell it.
ShaderDialect::Texts TranslateToMetal(const std::string& vertex, const std::string& fragment);
