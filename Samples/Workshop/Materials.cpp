/*
 * Makes the sample's materials and paints textures from functions. Paint and glow share one helper
 * and differ only in their shader.
 */
#include "Samples/Workshop/Materials.h"
#include "Packer/ResourceSources.h"
#include "Packer/Shaders/PackShader.h"

static Ref<Material> Tint(const Ref<Material>& material, const Color& color, const Ref<Texture>& texture) {
    material->SetColor(color);
    // A null texture leaves the shader's own default in place.
    if (texture) material->SetMainTexture(texture);
    return material;
}

Ref<Material> MakePaint(const Color& color, const Ref<Texture>& texture) {
    return Tint(New<Material>(Shader::Find("Diffuse")), color, texture);
}

Ref<Material> MakeGlow(const Color& color, const Ref<Texture>& texture) {
    return Tint(MakeMaterial("Glow"), color, texture);
}

Ref<Material> MakeMaterial(const std::string& shaderName) {
    Ref<Shader> shader = Shader::Find(("Sample/" + shaderName).c_str());
    // The file is packed only when the lookup fails. The lookup goes by the name declared inside
    // the file, so that must be "Sample/" plus the file's name.
    if (!shader)
        shader = As<Shader>(PackShaderFile(GetResourceSourcePath("../Samples/Shaders/" + shaderName + ".shader")));
    return New<Material>(shader);
}

Ref<Texture2D> PaintTexture(int size, const Painter& paint, TextureFormat format) {
    Ref<Texture2D> texture = New<Texture2D>(size, size, format, true);
    const float texel = 1 / float(size);
    for (int row = 0; row < size; ++row)
        for (int column = 0; column < size; ++column) {
            // Samples lie at a quarter and three quarters of a texel: with size 4, column 1 is
            // read at 0.3125 and 0.4375.
            const float left = (float(column) + 0.25f) * texel, right = left + texel / 2;
            const auto across = [&](float y) { return Color::Lerp(paint(left, y), paint(right, y), 0.5f); };
            const float low = (float(row) + 0.25f) * texel, high = low + texel / 2;
            texture->SetPixel(column, row, Color::Lerp(across(low), across(high), 0.5f));
        }
    texture->SetFilterMode(FilterMode::Trilinear);
    texture->Apply();
    return texture;
}
