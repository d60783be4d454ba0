// The quads of each type of sprite. Rectangles in a Vector4 are left, bottom, right, top.
#include "ScriptApi/Math/RadialCut.h"
#include "Toolkit/Images/UIBasicSprite.h"

namespace UlmarEngine::Brix {

constexpr float kUntiled = 0; // the tile length that stands for one stretched piece
// A plain tiled sprite with smaller tiles isn't drawn at all, while an advanced one has its tile
// length raised to the minimum.
constexpr float kLeastTile = 2, kLeastAdvancedTile = 1;

/// An interval on one axis, and the texture coordinates at its ends.
struct UIBasicSprite::Span {
    // In a flipped image uvFrom is greater than uvTo, while the positions keep their order.
    float from, to;
    float uvFrom, uvTo;

    static Span Across(const Vector4& edges, const Vector4& uvs) { return {edges.x, edges.z, uvs.x, uvs.z}; }
    static Span Upwards(const Vector4& edges, const Vector4& uvs) { return {edges.y, edges.w, uvs.y, uvs.w}; }

    // Cuts positions and texture coordinates at the same fractions, so the part shows its own
    // piece of the image unsqueezed. The first half of 0 to 100 with coordinates 0 to 1 is 0 to 50
    // with 0 to 0.5.
    Span Part(float begin, float end) const {
        return {Mathf::Lerp(from, to, begin), Mathf::Lerp(from, to, end), Mathf::Lerp(uvFrom, uvTo, begin),
                Mathf::Lerp(uvFrom, uvTo, end)};
    }
    /// The tile that begins at `start`. The last one is cut short.
    Span Tile(float start, float length) const {
        if (length == kUntiled) return *this;
        if (start + length <= to) return {start, start + length, uvFrom, uvTo};
        // In a span of 0 to 100 with tiles of 30, the tile at 90 has room for 10, so it ends at
        // 100 and shows a third of the image.
        return {start, to, uvFrom, Mathf::Lerp(uvFrom, uvTo, (to - start) / length)};
    }
};

static QuadPoints PointsOf(float left, float right, float bottom, float top) {
    // The order is bottom left, top left, top right, bottom right. Positions and texture
    // coordinates must share it, since they are paired by index, and FilledFill's corner numbers
    // follow it.
    return {{{left, bottom}, {left, top}, {right, top}, {right, bottom}}};
}

/// The output of a fill.
struct UIBasicSprite::Quads {
    BetterList<Vector3>& verts;
    BetterList<Vector2>& uvs;
    BetterList<Color32>& cols;
    Color32 color;

    // The three lists grow in step, one entry in each per vertex.
    void Add(const QuadPoints& xy, const QuadPoints& uv) {
        for (size_t i = 0; i < xy.size(); ++i) {
            verts.Add(xy[i]);
            uvs.Add(uv[i]);
            cols.Add(color);
        }
    }
    void Add(const Span& x, const Span& y) {
        Add(PointsOf(x.from, x.to, y.from, y.to), PointsOf(x.uvFrom, x.uvTo, y.uvFrom, y.uvTo));
    }
    void AddCut(const Span& x, const Span& y, float fill, bool invert, int corner) {
        QuadPoints xy = PointsOf(x.from, x.to, y.from, y.to), uv = PointsOf(x.uvFrom, x.uvTo, y.uvFrom, y.uvTo);
        // RadialCut changes both sets of points in place, and nothing is added when it returns
        // false. Clamping lets callers pass amounts below 0 for parts not yet reached and above 1
        // for parts already full.
        if (RadialCut(xy, uv, Mathf::Clamp01(fill), invert, corner)) Add(xy, uv);
    }
    /// Appends tiles row by row from the bottom left, until there are more vertices than a draw call accepts.
    void AddTiles(const Span& x, const Span& y, const Vector2& tile) {
        const auto goesOn = [&](const Span& span, float start, float length, bool isFirst) {
            // An untiled axis gives exactly one step. A tiled one ends at the edge of the span or
            // at the vertex limit, which is checked before each tile.
            return length == kUntiled ? isFirst : start < span.to && verts.size < UIDrawCall::kVertexLimit;
        };
        // With no width there would be no vertices, so the limit could never end the loop over the
        // rows.
        if (!goesOn(x, x.from, tile.x, true)) return;
        float bottom = y.from;
        // An area of 100 by 50 with tiles of 40 by 40 takes 3 columns and 2 rows. Tile cuts the
        // last of each.
        for (int row = 0; goesOn(y, bottom, tile.y, row == 0); ++row, bottom += tile.y) {
            float left = x.from;
            for (int column = 0; goesOn(x, left, tile.x, column == 0); ++column, left += tile.x)
                Add(x.Tile(left, tile.x), y.Tile(bottom, tile.y));
        }
    }
};

/// The three columns and three rows between the borders.
struct UIBasicSprite::Slices {
    // Index 0 is left or bottom, 1 the middle, 2 right or top.
    std::array<Span, 3> columns, rows;
};

void UIBasicSprite::Fill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols, float v0x,
                         float v1x, float v0y, float v1y, float u0x, float u1x, float u0y, float u1y,
                         const Color& col) {
    // Takes the coordinates as given, with no flipping and no call to onPostFill.
    Quads{verts, uvs, cols, col}.Add(Span{v0x, v1x, u0x, u1x}, Span{v0y, v1y, u0y, u1y});
}

void UIBasicSprite::Fill(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols,
                         const Rect& outer, const Rect& inner) {
    // Stored before the switch, because drawingUVs, GetSlices and GetTileSize read them.
    mOuterUV = outer;
    mInnerUV = inner;
    // Tells onPostFill where this sprite's vertices begin, as the lists may already hold others.
    const int offset = verts.size;
    Quads quads{verts, uvs, cols, drawingColor()};
    switch (type()) {
    case Type::Simple: SimpleFill(quads); break;
    case Type::Sliced: SlicedFill(quads); break;
    case Type::Tiled: TiledFill(quads); break;
    case Type::Filled: FilledFill(quads); break;
    case Type::Advanced: AdvancedFill(quads); break;
    }
    if (onPostFill != nullptr) onPostFill(this, offset, verts, uvs, cols);
}

void UIBasicSprite::FillFromTexels(BetterList<Vector3>& verts, BetterList<Vector2>& uvs, BetterList<Color32>& cols,
                                   const Texture& texture, const Rect& outer) {
    const Vector2 texel{1 / float(texture.width()), 1 / float(texture.height())};
    const auto inset = [&](const Vector4& by) {
        // Insets are in texels and become fractions of the texture: in one 200 wide, a left border
        // of 10 on a rectangle starting at 0 puts the inner edge at 0.05.
        return Rect::MinMaxRect((outer.xMin() + by.x) * texel.x, (outer.yMin() + by.y) * texel.y,
                                (outer.xMax() - by.z) * texel.x, (outer.yMax() - by.w) * texel.y);
    };
    Fill(verts, uvs, cols, inset(Vector4::zero()), inset(border()));
}

UIBasicSprite::Slices UIBasicSprite::GetSlices() {
    Vector4 b = border() * pixelSize();
    // The coordinates are mirrored by Flipped, so the border widths must change sides too. With
    // borders of 10 left and 20 right, a horizontal flip makes the left column 20 wide and shows
    // the right border there.
    if (FlipsHorizontally()) std::swap(b.x, b.z);
    if (FlipsVertically()) std::swap(b.y, b.w);
    const Vector4 outer = drawingDimensions(), inner{outer.x + b.x, outer.y + b.y, outer.z - b.z, outer.w - b.w};
    const Vector4 outerUV = Flipped(mOuterUV), innerUV = Flipped(mInnerUV);
    const auto slice = [](const Span& whole, const Span& middle) {
        // Neighbouring slices take their common edge from the same value, so there are no gaps
        // between them.
        return std::array{Span{whole.from, middle.from, whole.uvFrom, middle.uvFrom}, middle,
                          Span{middle.to, whole.to, middle.uvTo, whole.uvTo}};
    };
    return {slice(Span::Across(outer, outerUV), Span::Across(inner, innerUV)),
            slice(Span::Upwards(outer, outerUV), Span::Upwards(inner, innerUV))};
}

Vector2 UIBasicSprite::GetTileSize(const Texture& texture) {
    // One tile is the image without its borders, in widget units.
    return Vector2{mInnerUV.width * float(texture.width()), mInnerUV.height * float(texture.height())} * pixelSize();
}

void UIBasicSprite::SimpleFill(Quads& quads) {
    const Vector4 edges = drawingDimensions(), uvs = drawingUVs();
    quads.Add(Span::Across(edges, uvs), Span::Upwards(edges, uvs));
}

void UIBasicSprite::SlicedFill(Quads& quads) {
    // Without borders the outer slices would be empty, so one quad does. The centre is then drawn
    // whatever centerType says.
    if (!hasBorder()) return SimpleFill(quads);
    const Slices slices = GetSlices();
    for (size_t column = 0; column < 3; ++column)
        for (size_t row = 0; row < 3; ++row)
            if (column != 1 || row != 1 || centerType != AdvancedType::Invisible)
                quads.Add(slices.columns[column], slices.rows[row]);
}

void UIBasicSprite::TiledFill(Quads& quads) {
    const Ref<Texture> texture = mainTexture();
    if (!texture) return;
    const Vector2 tile = GetTileSize(*texture);
    // Written as a negated test so that a size that is not a number is refused as well. Very small
    // tiles would need a huge number of quads.
    if (!(tile.x >= kLeastTile && tile.y >= kLeastTile)) return;
    // Only the inner rectangle is repeated, so the borders don't show in a tiled sprite.
    const Vector4 edges = drawingDimensions(), uvs = Flipped(mInnerUV);
    quads.AddTiles(Span::Across(edges, uvs), Span::Upwards(edges, uvs), tile);
}

void UIBasicSprite::FilledFill(Quads& quads) {
    const float amount = mFillAmount;
    if (amount < kLeastFill) return;
    if (amount >= 1) return SimpleFill(quads);

    const Vector4 edges = drawingDimensions(), uvs = drawingUVs();
    const Span x = Span::Across(edges, uvs), y = Span::Upwards(edges, uvs);
    // Inverting fills from the far end: an amount of 0.25 gives the last quarter, on the right or
    // at the top, instead of the first.
    const auto filled = [&](const Span& span) { return mInvert ? span.Part(1 - amount, 1) : span.Part(0, amount); };
    const auto half = [](const Span& span, bool isUpper) { return isUpper ? span.Part(0.5f, 1) : span.Part(0, 0.5f); };
    switch (mFillDirection) {
    case FillDirection::Horizontal: return quads.Add(filled(x), y);
    case FillDirection::Vertical: return quads.Add(x, filled(y));
    case FillDirection::Radial90: return quads.AddCut(x, y, amount, mInvert, 0);
    case FillDirection::Radial180: // the centre is the middle of the bottom edge
        for (int side = 0; side < 2; ++side) {
            // Tells how many halves fill up before this one. An amount of 0.75 makes 1.5 halves:
            // the left one is full and the right one gets 0.5. Inverted, the right one comes
            // first.
            const int halvesBefore = mInvert ? 1 - side : side;
            // The corner is the one at the middle of the bottom edge: 3, the bottom right, for the
            // left half and 0, the bottom left, for the right half.
            quads.AddCut(half(x, side == 1), y, amount * 2 - float(halvesBefore), !mInvert, (side + 3) % 4);
        }
        return;
    case FillDirection::Radial360:
        for (int quarter = 0; quarter < 4; ++quarter) {
            // The quarters run lower left, upper left, upper right, lower right, and this is the
            // corner of each that touches the sprite's centre: 2, 3, 0, 1.
            const int centerCorner = (quarter + 2) % 4;
            // Filling starts at the top and goes through the upper left quarter first, or the
            // upper right one if inverted. An amount of 0.375 makes 1.5 quarters: the upper left
            // is full, the lower left gets 0.5 and the others fall to 0 or less.
            const int quartersBefore = mInvert ? centerCorner : 3 - centerCorner;
            quads.AddCut(half(x, quarter >= 2), half(y, quarter == 1 || quarter == 2),
                         amount * 4 - float(quartersBefore), mInvert, centerCorner);
        }
        return;
    }
    // Reached only with a direction outside the enumeration; the whole image is drawn then.
    quads.Add(x, y);
}

void UIBasicSprite::AdvancedFill(Quads& quads) {
    const Ref<Texture> texture = mainTexture();
    if (!texture) return;
    if (!hasBorder()) return SimpleFill(quads);

    const Vector2 size = GetTileSize(*texture);
    // A length of 0 would be taken for kUntiled, and a tiny one would need too many steps.
    const Vector2 tile{Mathf::Max(size.x, kLeastAdvancedTile), Mathf::Max(size.y, kLeastAdvancedTile)};
    const Slices slices = GetSlices();
    // Both middle entries are centerType, so the centre gets the same answer from either array.
    const AdvancedType columnTypes[] = {leftType, centerType, rightType},
                       rowTypes[] = {bottomType, centerType, topType};
    for (size_t column = 0; column < 3; ++column) {
        for (size_t row = 0; row < 3; ++row) {
            const Span &x = slices.columns[column], &y = slices.rows[row];
            if (column != 1 && row != 1) { // a corner is drawn if either of its edges is
                if (columnTypes[column] != AdvancedType::Invisible || rowTypes[row] != AdvancedType::Invisible)
                    quads.Add(x, y);
                continue;
            }
            // The middle column holds the bottom edge, the centre and the top edge, which differ
            // by row. What remains is the left and right edges, which differ by column.
            const AdvancedType part = column == 1 ? rowTypes[row] : columnTypes[column];
            // An edge repeats along its length and is stretched across its thickness. Only the
            // centre is tiled both ways.
            if (part == AdvancedType::Tiled)
                quads.AddTiles(x, y, {column == 1 ? tile.x : kUntiled, row == 1 ? tile.y : kUntiled});
            else if (part != AdvancedType::Invisible)
                quads.Add(x, y);
        }
    }
}

} // namespace UlmarEngine::Brix
