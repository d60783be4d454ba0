#pragma once
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/ShadeWork/ParserProgram.h"
#include "Runtime/ShadeWork/ParserProperty.h"
#include "Runtime/ShadeWork/ParserState.h"
#include <memory>

// The parse tree of a shader: plain data that owns everything below it and points into no text.

namespace ShadeWork {
/// A SetTexture statement needs no conversion.
using ParserTextureStage = TextureStage;

struct ParserBasePass : Labeled<MemLabel::Shader> {
    enum Type : int { kNormal, kUse, kGrab };
    const Type type; // says which of the three records below this is

    explicit ParserBasePass(Type passType) : type(passType) {}
    virtual ~ParserBasePass() = default;
};

struct ParserPass : ParserBasePass {
    ParserState state;
    std::vector<ParserTextureStage> textureStages;
    std::unique_ptr<ParserProgram> programs[kShaderStageCount]; // by ShaderStage; null when absent

    explicit ParserPass(const ParserState& inherited) : ParserBasePass(kNormal), state(inherited) {}
};

struct ParserUsePass : ParserBasePass {
    std::string passName; // "Shader/PASS", as written

    explicit ParserUsePass(std::string_view reference) : ParserBasePass(kUse), passName(reference) {}
};

/// Inherits nothing from the blocks around it.
struct ParserGrabPass : ParserBasePass {
    std::string name;        // in upper case
    std::string textureName; // empty when not given
    Tags tags;

    ParserGrabPass() : ParserBasePass(kGrab) {}
};

struct ParserSubShader {
    std::vector<std::unique_ptr<ParserBasePass>> passes; // at least one
    Tags tags;
    int lod = 0;
};

struct ParserShader : Labeled<MemLabel::Shader> {
    std::string name;
    std::vector<ParserProperty> properties;
    std::vector<ParserSubShader> subShaders; // those inside categories too, in source order
    std::string customEditorName;
    std::string fallbackName;
    bool fallbackOff = false;
    std::vector<std::pair<std::string, std::string>> dependencies; // the dependency's name, the shader's name
};
} // namespace ShadeWork
