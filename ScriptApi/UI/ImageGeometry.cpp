// The quads of simple, sliced and tiled images.
#include "ScriptApi/Graphics/DataUtility.h"
#include "ScriptApi/UI/Image.h"

namespace UlmarEngine::UI {

using Sprites::DataUtility;

namespace {
constexpr int kMostTilesPerAxis = 100;

/// A column or a row of an image's quads: its range along the axis, and the matching range of the texture.
struct Span {
    float from, to, uvFrom, uvTo;
};

/// The borders and the centre of a nine-slice along one axis.
struct Slices {
    Slices(const Ref<Sprite>& sprite, const Rect& rect, const Vector4& border, const Vector4& padding, int axis) {
        const Vector4 outer = DataUtility::GetOuterUV(sprite), inner = DataUtility::GetInnerUV(sprite);
        const float start = rect.position()[axis], size = rect.size()[axis];
        const int end = axis + 2;
        low = {start + padding[axis], start + border[axis], outer[axis], inner[axis]};
        high = {start + (size - border[end]), start + (size - padding[end]), inner[end], outer[end]};
        center = {low.to, high.from, inner[axis], inner[end]};
    }
    Span low, center, high;
};

/// The tiles that repeat a nine-slice's centre along one axis; the last one is cut off. Their positions are computed
/// from an index: far from the origin, adding a small step to a float might not change it.
class Tiles {
public:
    Tiles(const Span& center, float tileSize) : m_Center(center), m_TileSize(tileSize) {
        const float length = center.to - center.from;
        if (length > 0 && tileSize > 0) m_Count = Mathf::Min(Mathf::CeilToInt(length / tileSize), kMostTilesPerAxis);
    }
    int Count() const { return m_Count; }
    Span operator[](int index) const {
        auto edge = [&](int i) { return m_Center.from + float(i) * m_TileSize; };
        if (index + 1 < m_Count) return {edge(index), edge(index + 1), m_Center.uvFrom, m_Center.uvTo};
        const float shown = (m_Center.to - edge(index)) / m_TileSize;
        return {edge(index), m_Center.to, m_Center.uvFrom, Mathf::Lerp(m_Center.uvFrom, m_Center.uvTo, shown)};
    }

private:
    Span m_Center;
    float m_TileSize;
    int m_Count = 0;
};
} // namespace

/// The rectangle that the whole sprite covers. One that keeps its aspect may leave a part of the image's free.
Rect Image::GetSpriteRect(bool shouldPreserveAspect) const {
    const Ref<Sprite> shown = overrideSprite();
    const Rect rect = GetPixelAdjustedRect();
    const Vector2 spriteSize = shown->rect().size();
    if (!shouldPreserveAspect || !(spriteSize.x > 0 && spriteSize.y > 0)) return rect;
    Vector2 size = rect.size();
    const float spriteRatio = spriteSize.x / spriteSize.y;
    if (spriteRatio * size.y > size.x)
        size.y = size.x * (1 / spriteRatio);
    else
        size.x = size.y * spriteRatio;
    const Vector2 start = rect.position() + Vector2::Scale(rect.size() - size, rectTransform()->pivot());
    return {start.x, start.y, size.x, size.y};
}

Vector4 Image::GetDrawingDimensions(bool shouldPreserveAspect) const {
    const Ref<Sprite> shown = overrideSprite();
    const Rect rect = GetSpriteRect(shouldPreserveAspect);
    const Vector2 start = rect.position(), size = rect.size(), spriteSize = shown->rect().size();
    const Vector4 padding = DataUtility::GetPadding(shown);
    Vector4 dimensions;
    for (int axis : {0, 1}) {
        const float pixels = Mathf::Round(spriteSize[axis]);
        const float from = pixels > 0 ? padding[axis] / pixels : 0;
        const float to = pixels > 0 ? (pixels - padding[axis + 2]) / pixels : 1;
        dimensions[axis] = start[axis] + size[axis] * from;
        dimensions[axis + 2] = start[axis] + size[axis] * to;
    }
    return dimensions;
}

/// Shrinks borders that don't fit until they meet.
Vector4 Image::GetAdjustedBorders(Vector4 border, const Rect& rect) {
    for (int axis : {0, 1}) {
        const float combined = border[axis] + border[axis + 2], size = rect.size()[axis];
        if (size >= combined || combined == 0) continue;
        border[axis] *= size / combined;
        border[axis + 2] *= size / combined;
    }
    return border;
}

void Image::GenerateSimpleSprite(List<UIVertex>& vbo, bool shouldPreserveAspect) const {
    const Vector4 v = GetDrawingDimensions(shouldPreserveAspect), uv = DataUtility::GetOuterUV(overrideSprite());
    AddQuad(vbo, MakeVertex(), {v.x, v.y}, {v.z, v.w}, {uv.x, uv.y}, {uv.z, uv.w});
}

void Image::GenerateSlicedSprite(List<UIVertex>& vbo) const {
    if (!hasBorder()) return GenerateSimpleSprite(vbo, false);
    const Ref<Sprite> shown = overrideSprite();
    const Rect rect = GetPixelAdjustedRect();
    const float pixels = pixelsPerUnit();
    const Vector4 border = GetAdjustedBorders(shown->border() / pixels, rect);
    const Vector4 padding = DataUtility::GetPadding(shown) / pixels;
    const Slices columns(shown, rect, border, padding, 0), rows(shown, rect, border, padding, 1);

    const UIVertex vertex = MakeVertex();
    for (const Span* x : {&columns.low, &columns.center, &columns.high})
        for (const Span* y : {&rows.low, &rows.center, &rows.high})
            if (m_FillCenter || x != &columns.center || y != &rows.center)
                AddQuad(vbo, vertex, {x->from, y->from}, {x->to, y->to}, {x->uvFrom, y->uvFrom}, {x->uvTo, y->uvTo});
}

void Image::GenerateTiledSprite(List<UIVertex>& vbo) const {
    const Ref<Sprite> shown = overrideSprite();
    const Rect rect = GetPixelAdjustedRect();
    const float pixels = pixelsPerUnit();
    const Vector4 border = GetAdjustedBorders(shown->border() / pixels, rect);
    const Slices columns(shown, rect, border, {}, 0), rows(shown, rect, border, {}, 1);

    const Vector2 area{columns.center.to - columns.center.from, rows.center.to - rows.center.from};
    Vector2 tile = (shown->rect().size() - DataUtility::GetMinSize(shown)) / pixels;
    if (area.x > tile.x * kMostTilesPerAxis || area.y > tile.y * kMostTilesPerAxis) tile = area / kMostTilesPerAxis;
    const Tiles across(columns.center, tile.x), up(rows.center, tile.y);

    auto add = [&vbo, vertex = MakeVertex()](const Span& x, const Span& y) {
        AddQuad(vbo, vertex, {x.from, y.from}, {x.to, y.to}, {x.uvFrom, y.uvFrom}, {x.uvTo, y.uvTo});
    };
    if (m_FillCenter)
        for (int y = 0; y < up.Count(); ++y)
            for (int x = 0; x < across.Count(); ++x) add(across[x], up[y]);
    if (!hasBorder()) return;
    for (int y = 0; y < up.Count(); ++y) {
        add(columns.low, up[y]);
        add(columns.high, up[y]);
    }
    for (int x = 0; x < across.Count(); ++x) {
        add(across[x], rows.low);
        add(across[x], rows.high);
    }
    for (const Span& y : {rows.low, rows.high}) {
        add(columns.low, y);
        add(columns.high, y);
    }
}

} // namespace UlmarEngine::UI
