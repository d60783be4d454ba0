#include "Samples/Scripts/Caption.h"
#include "ScriptApi/Graphics/MeshFilter.h"
#include "Toolkit/Localization/Localization.h"

using namespace UlmarEngine;

void Caption::Describe(Description<Caption>& type) {
    type.Class<ScriptBehaviour>("Caption");
    type.Field("font", &Caption::font);
    type.Field("key", &Caption::key);
    type.Field("lineHeight", &Caption::lineHeight);
    type.Method("Start", &Caption::Start);
    type.Method("OnDestroy", &Caption::OnDestroy);
}

constexpr int32_t kFontSize = 24; // in texels

void Caption::Start() {
    m_Text = Brix::Localization::Get(key);
    ListenToFont(true);
    LayOut();
}

void Caption::OnDestroy() { ListenToFont(false); }

/// Adds or removes LayOut among the font's callbacks: other texts may share the font.
void Caption::ListenToFont(bool listen) {
    Font::FontTextureRebuildCallback callbacks = font->textureRebuildCallback();
    const Font::FontTextureRebuildCallback own(this, &Caption::LayOut);
    if (listen)
        callbacks += own;
    else
        callbacks -= own;
    font->SetTextureRebuildCallback(callbacks);
}

/// Builds the mesh: at the start, and after each rebuild of the font's texture, which moves and drops glyphs.
void Caption::LayOut() {
    font->RequestCharactersInTexture(m_Text, kFontSize, FontStyle::Normal);
    Array<Vector3> vertices;
    Array<Vector2> texCoords;
    Array<int32_t> triangles;
    float pen = 0;
    for (int i = 0; i < m_Text.Length(); ++i) {
        CharacterInfo glyph;
        if (!font->GetCharacterInfo(m_Text[i], glyph, kFontSize, FontStyle::Normal)) continue;
        const int32_t first = vertices.Count();
        triangles.AddRange({first, first + 1, first + 2, first, first + 2, first + 3});
        for (const auto [right, down] : {Vector2(0, 0), Vector2(1, 0), Vector2(1, 1), Vector2(0, 1)}) {
            vertices.Add({pen + glyph.vert.x + right * glyph.vert.width, glyph.vert.y + down * glyph.vert.height, 0});
            const Vector2 inGlyph = glyph.flipped ? Vector2(1 - down, right) : Vector2(right, 1 - down);
            texCoords.Add({glyph.uv.x + inGlyph.x * glyph.uv.width, glyph.uv.y + inGlyph.y * glyph.uv.height});
        }
        pen += glyph.width;
    }
    for (Vector3& vertex : vertices) vertex = (vertex - Vector3(pen / 2, 0, 0)) * (lineHeight / kFontSize);

    Ref<Mesh> mesh = GetComponent<MeshFilter>()->mesh();
    mesh->Clear(false); // true would keep the colours that drawing has added, as transparent black
    mesh->SetVertices(vertices);
    mesh->SetUv(texCoords);
    mesh->SetTriangles(triangles);
}
