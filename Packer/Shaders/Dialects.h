#pragma once
#include <span>
#include <string>

/// Translates programs for one renderer. A further renderer is one more row in Dialects.cpp.
struct ShaderDialect {
    const char* name;     // defined while the program is preprocessed
    const char* platform; // names the renderer in its SubProgram blocks

    struct Texts {
        std::string vertex, fragment;                               // for the pass's "vp" and "fp" programs
        std::string vertexStatements = {}, fragmentStatements = {}; // declare parameters, for devices that need it
    };
    /// From the GLSL ES 1.00 of each stage, whose entry points are vertex() and fragment().
    Texts (*translate)(const std::string& vertex, const std::string& fragment);
};

std::span<const ShaderDialect> GetShaderDialects();
