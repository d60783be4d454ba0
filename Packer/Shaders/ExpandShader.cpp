/*
 * Copies a shader's source line by line and replaces each #program block by a "vp" and an "fp"
 * Program block, with one SubProgram per dialect and keyword variant. Expand gathers a block's
 * lines; ExpandProgram then preprocesses them for each dialect, extracts both stages and has the
 * dialect translate them. A ShaderSourceError thrown on the way ends the whole expansion, and
 * ExpandShader turns it into a report and an empty result.
 */
#include "Packer/Shaders/ExpandShader.h"
#include "Packer/Shaders/Dialects.h"
#include "Packer/Shaders/StageText.h"
#include "Packer/Shaders/Variants.h"
#include "Runtime/Core/Report.h"
#include <algorithm>
#include <unordered_map>

[[noreturn]] static void Fail(const std::string& fileName, int line, const std::string& message) {
    throw ShaderSourceError{fileName + ":" + std::to_string(line) + ": " + message};
}

static std::string WriteSubProgram(const ShaderDialect& dialect, const ProgramVariant& variant,
                                   const std::string& statements, const std::string& text) {
    std::string block = std::string("SubProgram \"") + dialect.platform + "\" {\nKeywords {";
    for (const std::string& keyword : variant.keywords) block += " \"" + keyword + '"';
    return block + " }\n" + statements + '"' + text + "\"\n}\n";
}

static std::string ExpandProgram(const ShaderSource& program, const ShaderIncludeReader& readInclude) {
    auto extractStage = [&](const ProgramVariant& variant, const std::string& function) {
        std::optional<std::string> text = ExtractStageText(variant.glsl, function);
        // firstLine is the line after #program, so one less names the #program line itself.
        if (!text) Fail(program.name, program.firstLine - 1, "the program has no function vec4 " + function + "()");
        return *text;
    };

    std::string vertexBlocks, fragmentBlocks;
    // Most variants are alike in all dialects, so their stages are extracted once.
    std::unordered_map<std::string, std::pair<std::string, std::string>> stagesOf;
    for (const ShaderDialect& dialect : GetShaderDialects()) {
        for (const ProgramVariant& variant : PreprocessVariants(program, dialect.name, readInclude)) {
            // Keyed by the whole preprocessed text, so a dialect whose name changed nothing finds
            // the stages of an earlier one. An empty vertex text marks an entry that operator[]
            // has just created.
            auto& [vertex, fragment] = stagesOf[variant.glsl];
            if (vertex.empty()) {
                vertex = extractStage(variant, "vertex");
                fragment = extractStage(variant, "fragment");
            }
            const ShaderDialect::Texts texts = dialect.translate(vertex, fragment);
            vertexBlocks += WriteSubProgram(dialect, variant, texts.vertexStatements, texts.vertex);
            fragmentBlocks += WriteSubProgram(dialect, variant, texts.fragmentStatements, texts.fragment);
        }
    }
    return "Program \"vp\" {\n" + vertexBlocks + "}\nProgram \"fp\" {\n" + fragmentBlocks + "}\n";
}

static std::string Expand(const std::string& fileName, std::string_view source,
                          const ShaderIncludeReader& readInclude) {
    std::string stored, program;
    int programLine = 0; // line of the open #program; 0 outside of one
    for (int lineNumber = 1; !source.empty(); ++lineNumber) {
        // Without a final newline, find gives npos and size() - 1 takes over: for "ab" that is
        // min(npos, 1) + 1 = 2, the whole rest. The loop condition keeps size() - 1 from wrapping.
        const std::string_view line = source.substr(0, std::min(source.find('\n'), source.size() - 1) + 1);
        source.remove_prefix(line.size());

        // Inside an open program another #program is ordinary program text, and outside of one
        // #endprogram is copied like any other line.
        if (!programLine && TrimBlanks(line) == "#program") {
            programLine = lineNumber;
            program.clear();
        } else if (programLine && TrimBlanks(line) == "#endprogram") {
            stored += ExpandProgram(ShaderSource(fileName, program, programLine + 1), readInclude);
            stored += "#line " + std::to_string(lineNumber + 1) + '\n';
            programLine = 0;
        } else {
            (programLine ? program : stored) += line;
        }
    }
    if (programLine) Fail(fileName, programLine, "#program lacks its #endprogram");
    return stored;
}

std::optional<std::string> ExpandShader(const std::string& fileName, std::string_view source,
                                        const ShaderIncludeReader& readInclude) {
    try {
        return Expand(fileName, source, readInclude);
    } catch (const ShaderSourceError& error) {
        ReportError("%s", error.message.c_str());
        return std::nullopt;
    }
}
