#pragma once
#include "Packer/Shaders/ShaderSource.h"

// A shader's source is ShadeWork text in which each pass's GPU program is written once, for all its keyword variants
// and all renderers:
//
//     Pass {
//         #program
//         #include "Common.glsl"
//         #variants - | GLOWING
//         varying vec3 normal;
//
//         vec4 vertex() { // returns the position in clip space
//             normal = _glesNormal;
//             return ClipPosition();
//         }
//         vec4 fragment() { // returns the colour; the device adds fog
//         #if GLOWING
//             return vec4(1.0);
//         #else
//             return vec4(normal, 1.0);
//         #endif
//         }
//         #endprogram
//     }
//
// - The language is GLSL ES 1.00. Floats are highp unless they say otherwise. Each stage gets only the declarations
//   that its function needs. Uniforms are found by name: material properties, globals and the device's built-ins.
// - A #variants line lists alternatives: sets of keywords, or - for none. The program is compiled for every
//   combination of all the lines that it reaches, so a line inside an #if multiplies only that branch.
// - #if takes names with !, &&, || and parentheses. Defined are the variant's keywords, what #define names, and GLES2,
//   GLES3 or METAL. On Metal clip-space depth runs from 0 to w, and a uniform can't be a structure.
// - A file is included at most once in a program.

/// The text that a Shader asset stores. Its parse errors carry the source's line numbers. Nothing, with a report of
/// the file and the line, when a program is malformed; the GLSL itself is checked only by a device.
std::optional<std::string> ExpandShader(const std::string& fileName, std::string_view source,
                                        const ShaderIncludeReader& readInclude);
