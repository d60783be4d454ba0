/*
 * Fills the default resources with the built-in shaders, their clipping variants and the sprite
 * material. The shaders are all added before any dependency is recorded, because dependencies are
 * looked up by name among them. Names are read with the scanner alone, without parsing a whole
 * shader.
 */
#include "Packer/DefaultResources/BuiltinShaders.h"
#include "Packer/DefaultResources/DefaultResources.h"
#include "Packer/ResourceSources.h"
#include "Packer/Shaders/PackShader.h"
#include "Packer/Toolkit/ClipVariants.h"
#include "Runtime/GfxDevice/Properties/ShaderErrors.h"
#include "Runtime/ShadeWork/Scanner/Scanner.h"
#include "Runtime/Shaders/Material.h"
#include <algorithm>
#include <filesystem>

std::vector<std::string> ListBuiltinShaders() {
    std::vector<std::string> names;
    for (const auto& file : std::filesystem::directory_iterator(GetResourceSourcePath("Shaders")))
        if (file.path().extension() == ".shader") names.push_back(file.path().filename());
    // A directory is listed in no particular order, so sorting keeps the order of the resources
    // the same everywhere.
    std::ranges::sort(names);
    return names;
}

std::string ExpandBuiltinShader(const std::string& fileName) {
    return ExpandShaderFile(GetResourceSourcePath("Shaders/" + fileName));
}

static std::string_view ReadDeclaredName(std::string_view text) {
    ShaderErrors errors;
    ShadeWork::Scanner scanner(text, errors);
    scanner.Next(); // Shader
    // The second token is the name: in Shader "Sprites/Default" it is Sprites/Default.
    return scanner.Next().text;
}

// Built-in shaders are stored unparsed, which spares every packing some hundred compilations; a test compiles them all.
// So they have no Fallback or UsePass statements, and RecordDependencies looks for their Dependency statements.
static void AddShader(DefaultResources& resources, std::string_view name, const std::string& text) {
    auto* shader = CreateObjectAsleep<Shader>();
    shader->SetScript(text);
    shader->SetDeclaredName(ReadDeclaredName(text));
    resources.Add(*shader, name);
}

static void RecordDependencies(Shader& shader) {
    const std::string_view text = shader.GetScript();
    const size_t start = text.find("Dependency \"");
    if (start == text.npos) return;
    ShaderErrors errors;
    ShadeWork::Scanner scanner(text.substr(start), errors);
    std::vector<PPtr<Shader>> dependencies;
    // Each round takes four tokens: the keyword, the role, the equals sign and the name, which
    // alone is used. The first other token ends the list, so a statement further down isn't seen.
    while (scanner.Next().token == ShadeWork::Token::Dependency) { // consecutive statements: Dependency "Role" = "Name"
        scanner.Next();
        scanner.Next();
        dependencies.emplace_back(Shader::Find(scanner.Next().text));
    }
    shader.SetBakedDependencies(std::move(dependencies));
}

void AddBuiltinShaders(DefaultResources& resources) {
    for (const std::string& fileName : ListBuiltinShaders()) {
        AddShader(resources, fileName, ExpandBuiltinShader(fileName));
        // Variants are made from the source before expansion and expanded one by one. Having no
        // file, they are listed under their declared names.
        for (const std::string& variant : MakeClipVariants(ReadResourceSource("Shaders/" + fileName)))
            AddShader(resources, ReadDeclaredName(variant), ExpandShaderSource(variant));
    }
    for (const DefaultResources::Row& row : resources.GetRows())
        if (auto* shader = DynamicCast<Shader>(row.asset)) RecordDependencies(*shader);

    auto* sprites = CreateObjectAsleep<Material>();
    sprites->SetName("Sprites-Default");
    // Finds the shader by its file's name, so it must come after the loop that adds them.
    sprites->SetStoredShader(resources.Find<Shader>("Sprites-Default.shader"));
    resources.Add(*sprites, "Sprites-Default.mat");
}
