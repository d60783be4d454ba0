/*
 * Turns shader source, from a file or from memory, into a packed Shader asset. The text is
 * expanded by ExpandShader and handed to MakeShaderAsset, which creates the object, compiles it
 * and registers its name. A failure to read or expand is reported where it happens and travels on
 * as an empty string, which MakeShaderAsset answers with an empty PackedObject.
 */
#include "Packer/Shaders/PackShader.h"
#include "Packer/ResourceSources.h"
#include "Packer/Shaders/ExpandShader.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Shaders/Passes/RuntimeShader.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/TextAssets/ScriptMapper.h"

static std::optional<std::string> ReadSource(const std::string& path) {
    std::string text;
    if (!ReadTextFile(text, path)) return std::nullopt;
    return text;
}

static std::optional<std::string> ReadEngineInclude(const std::string& name) {
    return ReadSource(GetResourceSourcePath("Shaders/Include/" + name));
}

std::string ExpandShaderFile(const std::string& path) {
    const std::optional<std::string> source = ReadSource(path);
    if (!source) {
        ReportError("The shader %s can't be read.", path.c_str());
        return "";
    }
    auto readInclude = [&](const std::string& name) {
        // A file beside the shader wins over an engine include of the same name. The result is
        // empty only when neither can be read.
        std::optional<std::string> beside = ReadSource(AppendPathName(DeleteLastPathNameComponent(path), name));
        return beside ? beside : ReadEngineInclude(name);
    };
    return ExpandShader(path, *source, readInclude).value_or("");
}

// There is no file to look beside, so includes come from the engine's folder only.
std::string ExpandShaderSource(std::string_view source) {
    return ExpandShader("shader source", source, ReadEngineInclude).value_or("");
}

/// The player only logs a name that it can't find, and goes on without what that shader lends, such as shadows.
static void CheckNamedShaders(const Shader& shader) {
    auto check = [&](const char* statement, const std::string& name) {
        // An empty name is skipped. A missing shader is reported but doesn't stop the packing.
        if (name.empty() || Shader::Find(name)) return;
        ReportError("The shader '%s' names '%s' as its %s, but there is no such shader. Check the name, and pack that "
                    "shader first.",
                    shader.GetDeclaredName(), name.c_str(), statement);
    };
    const ShadeWork::RuntimeShader& parsed = *shader.GetRuntimeShader();
    check("Fallback", parsed.fallbackName);
    for (const auto& [role, name] : parsed.dependencies) check("Dependency", name);
}

static PackedObject MakeShaderAsset(const std::string& text) {
    if (text.empty()) return {};
    auto* shader = CreateObjectAsleep<Shader>();
    // The text has to be set before the object awakes, since that is when it is compiled.
    shader->SetScript(text);
    shader->AwakeAfterLoad(kAwakeCreated); // compiles it, and records the shaders that it refers to
    if (shader->IsSupported())
        CheckNamedShaders(*shader);
    else // the player only warns of this, and draws it as the error shader
        ReportError("No sub-shader of '%s' can run. Check its UsePass and Fallback names, and the warnings above.",
                    shader->GetDeclaredName());
    // Reached by an unsupported shader too: it is reported, yet still registered and returned.
    GetScriptMapper().AddShader(shader->GetInstanceID(), shader->GetDeclaredName());
    return shader;
}

PackedObject PackShader(std::string_view source) { return MakeShaderAsset(ExpandShaderSource(source)); }

PackedObject PackShaderFile(const std::string& path) { return MakeShaderAsset(ExpandShaderFile(path)); }
