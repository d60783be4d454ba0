#include "Runtime/Sprites/Outline/SpriteOutline.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Sprites/Outline/OutlineSet.h"
#include "Runtime/Sprites/Outline/TessellateOutlines.h"
#include "Runtime/Sprites/SpriteRenderData.h"
#include "Runtime/Textures/Texture2D.h"

static constexpr float kOutlineOffset = 1; // pixels: room for bilinear filtering

/// The whole pixels that the rectangle touches.
static RectInt ComputeCropRect(const Rectf& rect, int width, int height) {
    const int x = std::clamp(FloatToInt(std::floor(rect.x)), 0, width);
    const int y = std::clamp(FloatToInt(std::floor(rect.y)), 0, height);
    const int xMax = std::clamp(FloatToInt(std::ceil(rect.GetXMax())), x, width);
    const int yMax = std::clamp(FloatToInt(std::ceil(rect.GetYMax())), y, height);
    return {x, y, xMax - x, yMax - y};
}

static bool ReadCrop(const Texture2D& texture, const RectInt& crop, Vector<ColorRGBA32>& pixels) {
    if (!texture.HasPixels()) return false;
    pixels.resize(size_t(crop.width) * size_t(crop.height));

    ImageBuffer decoded;
    ImageView source;
    if (!texture.GetImageView(source)) { // compressed images can only be decoded as a whole
        decoded.SetSize(texture.GetDataWidth(), texture.GetDataHeight(), RGBA32);
        if (!texture.GetPixels32(0, reinterpret_cast<ColorRGBA32*>(decoded.pixels))) return false;
        source = decoded;
    }
    const ImageView destination(crop.width, crop.height, GetRowBytes(crop.width, RGBA32), RGBA32, pixels.data());
    if (!pixels.empty()) destination.BlitImage(source.GetSubImage(crop.x, crop.y, crop.width, crop.height));
    return true;
}

namespace {
struct CropToUnits {
    Vector2f pivot; // in pixels of the crop
    float pixelsPerUnit;
    Vector2f operator()(Vector2f point) const { return (point - pivot) / pixelsPerUnit; }
};
} // namespace

static void WritePaths(const OutlineSet& outlines, CropToUnits toUnits, SpriteOutlinePaths& paths) {
    paths.clear();
    for (size_t i = 0; i < outlines.paths.size(); ++i) {
        Polygon2D::Path& path = paths.emplace_back();
        for (Vector2f point : outlines.GetPath(i)) path.push_back(toUnits(point));
    }
}

static void WriteTriangles(const OutlineSet& outlines, CropToUnits toUnits, SpriteRenderData& mesh) {
    Vector<Vector2f> vertices;
    Vector<uint32_t> indices;
    TessellateOutlines(outlines.paths, vertices, indices);
    if (indices.empty()) return;
    if (vertices.size() > SpriteRenderData::kMaxVertices)
        return ReportError("A sprite's outline has %zu vertices, which is too many. Use a smaller rectangle.",
                           vertices.size());

    mesh.indices.assign(indices.rbegin(), indices.rend()); // front faces are clockwise
    mesh.vertices.clear();
    for (Vector2f vertex : vertices) {
        const Vector2f position = toUnits(vertex);
        mesh.vertices.push_back({{position.x, position.y, 0}, {}});
    }
}

void GenerateSpriteOutline(const SpriteOutlineSource& source, const OutlineSettings& settings,
                           SpriteOutlinePaths* paths, SpriteRenderData* mesh) {
    if (!source.texture) return;
    const Rectf& rect = source.rect;
    const RectInt crop = ComputeCropRect(rect, source.texture->GetDataWidth(), source.texture->GetDataHeight());
    Vector<ColorRGBA32> pixels;
    if (!ReadCrop(*source.texture, crop, pixels))
        return ReportError("Sprite outline generation failed - could not read texture pixel data. Did you forget to "
                           "make the texture readable?");

    OutlineSet outlines;
    outlines.Trace(pixels, crop.width, crop.height, settings, kOutlineOffset);

    const Vector2f cropSize = {float(crop.width), float(crop.height)};
    const Vector2f pivot = cropSize / 2 + source.offset - Vector2f{rect.x - float(crop.x), rect.y - float(crop.y)};
    const CropToUnits toUnits = {pivot, source.pixelsPerUnit};
    if (paths) WritePaths(outlines, toUnits, *paths);
    if (!mesh) return;
    WriteTriangles(outlines, toUnits, *mesh);
    mesh->uvTransform = {source.pixelsPerUnit, pivot.x + rect.x, source.pixelsPerUnit, pivot.y + rect.y};
    if (!outlines.GetBounds(mesh->textureRect)) mesh->textureRect = {0, 0, cropSize.x, cropSize.y};
}
