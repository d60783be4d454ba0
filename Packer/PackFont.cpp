#include "Packer/PackFont.h"
#include "Packer/Authoring.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture2D.h"
#include <fstream>
#include <sstream>

static Texture2D* MakeEmptyTexture() {
    auto* texture = CreateObjectAsleep<Texture2D>();
    texture->SetName("Font Texture");
    texture->InitTexture(1, 1, Alpha8); // the font resizes it when the font wakes
    *texture->GetImageData() = 0;
    texture->SetWrapMode(kTexWrapClamp);
    // At level 0 no quality setting forces anisotropic filtering, which blurs glyphs that are drawn pixel for pixel.
    texture->SetAnisoLevel(0);
    return texture;
}

static Material* MakeMaterial(PackedObject shader, Texture2D* texture) {
    auto* material = CreateObjectAsleep<Material>();
    material->SetName("Font Material");
    material->SetStoredShader(PPtr<Shader>(shader.instanceID));
    material->GetSavedProperties().textures[{"_MainTex"}].texture = texture;
    return material;
}

PackedFont PackFontWithShader(const std::string& path, int size, PackedObject shader) {
    const std::string file = (std::ostringstream() << std::ifstream(path, std::ios::binary).rdbuf()).str();
    const FontFace face = FontFace::OpenBytes(file);
    if (!face || !(face.GetInfo().faceFlags & FontFaceInfo::kFaceScalable)) {
        ReportError("\"%s\" can't be read as a TrueType or OpenType font.", path.c_str());
        return {};
    }

    Texture2D* texture = MakeEmptyTexture();
    Material* material = MakeMaterial(shader, texture);
    auto* font = CreateObjectAsleep<Font>(); // never woken: that would enlarge the stored texture
    font->SetName(DeletePathNameExtension(GetLastPathNameComponent(path)).c_str());
    SetFields(font, {{"m_ConvertCase", Font::kDynamicFont},
                     {"m_DefaultMaterial", material},
                     {"m_Texture", texture},
                     {"m_FontSize", size},
                     {"m_Ascent", std::round(face.GetAscent() * float(size))},
                     {"m_LineSpacing", face.GetLineHeight() * float(size)},
                     {"m_CharacterPadding", 1}, // so that filtering doesn't cut a glyph's edge off
                     {"m_FontNames", std::vector{face.GetInfo().familyName}},
                     {"m_FontData", file}});
    return {font, material, texture};
}

PackedObject PackFontFile(const std::string& path, int size, const StoredFields& fields) {
    const PackedObject font = PackFontWithShader(path, size, GetBuiltin("Shader", "Font.shader")).font;
    if (font.instanceID) SetFields(font, fields);
    return font;
}
