#include "Runtime/Camera/Loops/ShaderReplacement.h"
#include "Runtime/GfxDevice/Properties/ShaderTags.h"
#include "Runtime/Shaders/Shader.h"

ShaderReplacement::ShaderReplacement(Shader* replacement, const char* tag) : shader(replacement), hasTag(*tag) {
    if (hasTag) tagID = ShadeWork::TagMap::GetTagID(tag);
}

int ShaderReplacement::FindSubShaderFor(Shader& original) const {
    if (!shader->GetRuntimeShader()) return -1;
    if (!hasTag) return 0;
    const int value = original.GetTagValue(tagID, true);
    return value == ShadeWork::kNoTag ? -1 : shader->FindSubShaderWithTag(tagID, value);
}
