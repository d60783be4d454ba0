#pragma once
#include "Runtime/Shaders/Shader.h"

/// How the text of one shader finds the shaders that it names: fallbacks, used passes and dependencies.
struct ShaderLookup {
    std::vector<PPtr<Shader>>& dependencies;
    /// A stored shader searches its list. Any other asks the ScriptMapper, and adds what it finds to the list.
    bool isBaked;

    Shader* FindDependencyShader(std::string_view name); // parsed; null when there is none
    /// Null also for a shader that is being parsed itself, when shaders name each other in a cycle.
    const ShadeWork::RuntimeShader* FindRuntimeShader(std::string_view name);
};
