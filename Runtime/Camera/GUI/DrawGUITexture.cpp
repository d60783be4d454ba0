#include "Runtime/Camera/GUI/DrawGUITexture.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Effects/ColoredVertex.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture2D.h"
#include <bit>

static constinit BuiltinMaterial s_Material("Hidden/Internal-GUITexture");
static constinit StaticPropertyName s_MainTex("_MainTex");

namespace {
/// Where the lines of a grid lie along one axis, on the screen and in the texture.
struct GridLine {
    float position, coordinate;
};
struct GridAxis {
    GridLine lines[4];
    int count;
};

/// Borders are in pixels. direction: 1 if screen positions grow from the first line to the last, else -1.
GridAxis MakeAxis(GridLine first, GridLine last, int firstBorder, int lastBorder, float direction, int textureSize,
                  bool hasBorders) {
    if (!hasBorders) return {{first, last}, 2};
    // Borders shrink where there is no room for both, as in a progress bar that is nearly empty.
    const float length = std::abs(last.position - first.position), borders = float(firstBorder + lastBorder);
    const float scale = borders > length ? length / borders : 1;
    auto inset = [&](GridLine edge, float pixels) {
        return GridLine{edge.position + direction * pixels * scale, edge.coordinate + pixels / float(textureSize)};
    };
    return {{first, inset(first, float(firstBorder)), inset(last, -float(lastBorder)), last}, 4};
}

float RoundToPixel(float value) { return std::floor(value + 0.5f); }

/// Whether the GPU has the image as it was authored, beside one that is stretched to powers of two.
bool HasUnscaledImage(Texture& texture) {
    auto isPowerOfTwo = [](int size) { return std::has_single_bit(uint32_t(size)); };
    return DynamicCast<Texture2D>(&texture) && texture.GetUsageMode() != Texture::kPaddedUsage &&
           !(isPowerOfTwo(texture.GetDataWidth()) && isPowerOfTwo(texture.GetDataHeight()));
}
} // namespace

static void SetGUITextureOnMaterial(Material& material, Texture& texture) {
    ShadeWork::PropertySheet* sheet = material.EditProperties();
    if (!sheet) return;
    ShadeWork::TexEnv& slot = sheet->SetTexture(s_MainTex, &texture);
    Vector2f scale = texture.GetUVScale();
    if (HasUnscaledImage(texture)) {
        const int skipped = texture.HasMipMap() ? Texture::GetGlobalMipLimit() : 0;
        auto filled = [=](int data, int gpu) {
            return gpu >> skipped < 1 ? 1 : float(data >> skipped) / float(gpu >> skipped);
        };
        scale = {scale.x * filled(texture.GetDataWidth(), texture.GetGLWidth()),
                 scale.y * filled(texture.GetDataHeight(), texture.GetGLHeight())};
        slot.SetTextureID(texture.GetUnscaledTextureID(), kTexDim2D, scale);
    }
    if (slot.stVector) *slot.stVector = {scale.x, scale.y, 0, 0};
}

GUITextureMesh MakeGUITextureMesh(const Rectf& screenRect, const Texture& texture, const Rectf& sourceRect,
                                  const GUITextureBorders& borders, ColorRGBA32 color) {
    const bool hasBorders = borders != GUITextureBorders();
    const GridAxis columns = MakeAxis({RoundToPixel(screenRect.x), sourceRect.x},
                                      {RoundToPixel(screenRect.x + screenRect.width), sourceRect.x + sourceRect.width},
                                      borders.left, borders.right, 1, texture.GetDataWidth(), hasBorders);
    const GridAxis rows = MakeAxis({RoundToPixel(screenRect.y + screenRect.height), sourceRect.y},
                                   {RoundToPixel(screenRect.y), sourceRect.y + sourceRect.height}, borders.bottom,
                                   borders.top, -1, texture.GetDataHeight(), hasBorders);

    const int side = columns.count;
    GUITextureMesh mesh;
    ColoredVertex* vertex = mesh.vertices;
    uint16_t* index = mesh.indices;
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column) {
            const GridLine x = columns.lines[column], y = rows.lines[row];
            *vertex++ = {{x.position, y.position, 0}, color, {x.coordinate, y.coordinate}};
            if (row == side - 1 || column == side - 1) continue;
            for (int offset : {0, side, 1, 1, side, side + 1}) *index++ = uint16_t(row * side + column + offset);
        }
    mesh.vertexCount = uint32_t(vertex - mesh.vertices);
    mesh.indexCount = uint32_t(index - mesh.indices);
    return mesh;
}

void DrawGUITexture(const Rectf& screenRect, Texture* texture, const Rectf& sourceRect,
                    const GUITextureBorders& borders, ColorRGBA32 color, Material* material) {
    if (!texture) return ReportError("DrawGUITexture: texture is null");
    if (!material) material = s_Material.Get();
    if (!material) return;
    const GUITextureMesh mesh = MakeGUITextureMesh(screenRect, *texture, sourceRect, borders, color);
    DrawGUITriangles({mesh.vertices, mesh.vertexCount}, {mesh.indices, mesh.indexCount}, *texture, *material);
}

void DrawGUITriangles(std::span<const ColoredVertex> vertices, std::span<const uint16_t> indices, Texture& texture,
                      Material& material) {
    const auto vertexCount = uint32_t(vertices.size()), indexCount = uint32_t(indices.size());
    DynamicVBO& buffer = GetGfxDevice().GetDynamicVBO();
    void* memory;
    uint16_t* index;
    if (!buffer.GetChunk(ColoredVertex::kChannels, vertexCount, indexCount, DynamicVBO::kChunkIndexedTriangles, memory,
                         index))
        return;
    std::ranges::copy(vertices, static_cast<ColoredVertex*>(memory));
    std::ranges::copy(indices, index);
    buffer.ReleaseChunk(vertexCount, indexCount);

    SetGUITextureOnMaterial(material, texture);
    for (int pass = 0; pass < material.GetPassCount(); ++pass)
        if (const VertexChannelBindings* channels = material.SetPass(pass)) buffer.DrawChunk(*channels);
}
