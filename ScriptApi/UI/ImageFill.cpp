// The quads of filled images. A radial fill is made of quarter turns: each is one quad, cut along the sweep around one
// of its corners. Texture coordinates are cut with the positions, so that the sprite is not squeezed.
#include "ScriptApi/Graphics/DataUtility.h"
#include "ScriptApi/Math/RadialCut.h"
#include "ScriptApi/UI/Image.h"

namespace UlmarEngine::UI {

/// Returns the corners of a part of a box. Boxes are minimum x and y, maximum x and y; the part's are fractions of the
/// box.
static QuadPoints GetCorners(const Vector4& box, const Vector4& part) {
    auto at = [&](int side) { // exact at 1, without rounding
        const float from = box[side % 2], to = box[side % 2 + 2];
        return part[side] >= 1 ? to : Mathf::Lerp(from, to, part[side]);
    };
    return {{{at(0), at(1)}, {at(0), at(3)}, {at(2), at(3)}, {at(2), at(1)}}};
}

void Image::GenerateFilledSprite(List<UIVertex>& vbo, bool shouldPreserveAspect) const {
    if (!(m_FillAmount >= kLeastFill)) return;
    const Vector4 box = GetDrawingDimensions(shouldPreserveAspect);
    const Vector4 uvBox = Sprites::DataUtility::GetOuterUV(overrideSprite());
    const int origin = m_FillOrigin & 3;

    auto addCorners = [&](const QuadPoints& xy, const QuadPoints& uv) {
        UIVertex vertex = MakeVertex();
        for (int i = 0; i < 4; ++i) {
            vertex.position = xy[i];
            vertex.uv0 = uv[i];
            vbo.Add(vertex);
        }
    };
    auto addPart = [&](const Vector4& part) { addCorners(GetCorners(box, part), GetCorners(uvBox, part)); };
    /// Adds one of `count` quarter turns, which fill one after the other; `place` is its index in clockwise order.
    auto addSector = [&](const Vector4& part, int corner, int place, int count) {
        const float fill = m_FillAmount * float(count) - float(m_FillClockwise ? place : count - 1 - place);
        QuadPoints xy = GetCorners(box, part), uv = GetCorners(uvBox, part);
        if (RadialCut(xy, uv, Mathf::Clamp01(fill), m_FillClockwise, corner)) addCorners(xy, uv);
    };

    constexpr Vector4 kWhole{0, 0, 1, 1};
    constexpr Vector4 kLeftAndRight[] = {{0, 0, 0.5f, 1}, {0.5f, 0, 1, 1}};
    constexpr Vector4 kTopAndBottom[] = {{0, 0.5f, 1, 1}, {0, 0, 1, 0.5f}};
    constexpr Vector4 kQuarters[] = {{0, 0, 0.5f, 0.5f}, {0, 0.5f, 0.5f, 1}, {0.5f, 0.5f, 1, 1}, {0.5f, 0, 1, 0.5f}};
    const float amount = m_FillAmount;
    if (amount >= 1) return addPart(kWhole);
    switch (m_FillMethod) {
    case FillMethod::Horizontal:
        return addPart(origin == int(OriginHorizontal::Right) ? Vector4{1 - amount, 0, 1, 1}
                                                              : Vector4{0, 0, amount, 1});
    case FillMethod::Vertical:
        return addPart(origin == int(OriginVertical::Top) ? Vector4{0, 1 - amount, 1, 1} : Vector4{0, 0, 1, amount});
    case FillMethod::Radial90: return addSector(kWhole, origin, 0, 1);
    case FillMethod::Radial180:
        for (int place : {0, 1}) {
            const Vector4* halves = origin % 2 == 1 ? kTopAndBottom : kLeftAndRight;
            const bool isSecondHalf = place != origin / 2;
            const int cornerAtOrigin = (place + origin + 3) % 4;
            addSector(halves[isSecondHalf ? 1 : 0], cornerAtOrigin, place, 2);
        }
        return;
    case FillMethod::Radial360:
        for (int quarter = 0; quarter < 4; ++quarter) {
            const int cornerAtCenter = (quarter + 2) % 4;
            addSector(kQuarters[quarter], cornerAtCenter, (quarter + origin) % 4, 4);
        }
        return;
    }
    addPart(kWhole);
}

} // namespace UlmarEngine::UI
