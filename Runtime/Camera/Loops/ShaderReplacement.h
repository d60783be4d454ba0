#pragma once

class Shader;

/// One shader in place of every material's. With a tag, a material is drawn by the sub-shader whose value of that tag
/// is the same as in the material's own shader, or not at all.
struct ShaderReplacement {
    Shader* shader = nullptr; // null if nothing is replaced
    int tagID = 0;
    bool hasTag = false;

    ShaderReplacement() = default;
    ShaderReplacement(Shader* replacement, const char* tag); // "" for no tag

    int FindSubShaderFor(Shader& original) const; // -1 if the material isn't drawn
};
