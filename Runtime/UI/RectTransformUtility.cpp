#include "Runtime/UI/RectTransformUtility.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/UI/Canvas.h"
#include "Runtime/UI/RectTransform.h"
#include <optional>

namespace UI::RectTransformUtility {

namespace {
using Quad = std::array<Vector3f, 4>;

/// Point-in-polygon test by the even-odd rule, in x and y.
bool IsInsideOrOnEdge(const Quad& quad, const Vector2f& point) {
    bool isInside = false;
    for (size_t i = 0; i < quad.size(); ++i) {
        const Vector3f &from = quad[i], &to = quad[(i + 1) % quad.size()];
        const Vector2f a = Vector2f{from.x, from.y} - point, b = Vector2f{to.x, to.y} - point;
        const float cross = a.x * b.y - a.y * b.x;
        if (cross == 0 && Dot(a, b) <= 0) return true;
        if ((a.y > 0) != (b.y > 0) && (cross > 0) == (b.y > a.y)) isInside = !isInside;
    }
    return isInside;
}

/// The pixels of a screen-space canvas, as one of its elements sees them.
class PixelGrid {
public:
    static std::optional<PixelGrid> Of(const Transform* element, const Canvas* canvas) {
        if (!element || !canvas || canvas->GetRenderMode() == RenderMode::WorldSpace) return {};
        RectTransform* canvasRect = canvas->GetRoot().GetRectTransform(); // a nested canvas may lie between pixels
        if (!canvasRect) return {};
        PixelGrid grid;
        grid.m_Scale = canvas->GetScaleFactor();
        grid.m_Origin = Vector2f{canvasRect->GetRect().x, canvasRect->GetRect().y} * grid.m_Scale;
        MultiplyAffineMatrices(canvasRect->GetWorldToLocalMatrix(), element->GetLocalToWorldMatrix(), grid.m_ToCanvas);
        if (!Matrix4x4f::InvertAffine(grid.m_ToCanvas, grid.m_ToElement)) return {};
        grid.m_Offset = grid.GetAncestorRoundingOffset(*element, *canvasRect);
        return grid;
    }

    Vector2f Snap(const Vector2f& point) const {
        Vector3f p = m_ToCanvas.TransformPoint({point.x + m_Offset.x, point.y + m_Offset.y, 0});
        p.x = (m_Origin.x + std::floor(m_Scale * p.x - m_Origin.x + 0.5f)) / m_Scale;
        p.y = (m_Origin.y + std::floor(m_Scale * p.y - m_Origin.y + 0.5f)) / m_Scale;
        p = m_ToElement.TransformPoint(p);
        return {p.x, p.y};
    }

private:
    Vector2f GetAncestorRoundingOffset(const Transform& element, const Transform& canvasRect) const {
        constexpr float kJustBelowHalf = 0.4999f; // rounds halves down, whereas Snap rounds them up
        auto toWholePixel = [&](float units) { return std::floor(units * m_Scale + kJustBelowHalf) - units * m_Scale; };
        Vector2f sum;
        if (&element == &canvasRect) return sum;
        for (const Transform* t = element.GetParent(); t && t != &canvasRect; t = t->GetParent())
            sum += Vector2f{toWholePixel(t->GetLocalPosition().x), toWholePixel(t->GetLocalPosition().y)};
        return sum / m_Scale;
    }

    Matrix4x4f m_ToCanvas, m_ToElement;
    Vector2f m_Origin; // the canvas's lower left corner, in pixels from its pivot
    Vector2f m_Offset; // in units
    float m_Scale = 1; // pixels per unit
};
} // namespace

bool RectangleContainsScreenPoint(RectTransform* rect, const Vector2f& screenPoint, const Camera* camera) {
    if (!rect) return true;
    const Rectf r = rect->GetRect();
    const Quad corners = {rect->TransformPoint({r.x, r.y, 0}), rect->TransformPoint({r.x, r.GetYMax(), 0}),
                          rect->TransformPoint({r.GetXMax(), r.GetYMax(), 0}),
                          rect->TransformPoint({r.GetXMax(), r.y, 0})};
    if (!camera) return IsInsideOrOnEdge(corners, screenPoint);
    const Ray ray = camera->ScreenPointToRay(screenPoint);
    return IntersectRayTriangle(ray, corners[0], corners[1], corners[2]) ||
           IntersectRayTriangle(ray, corners[0], corners[2], corners[3]);
}

Vector2f PixelAdjustPoint(const Vector2f& point, const Transform* element, const Canvas* canvas) {
    const std::optional<PixelGrid> grid = PixelGrid::Of(element, canvas);
    return grid ? grid->Snap(point) : point;
}

Rectf PixelAdjustRect(RectTransform* rect, const Canvas* canvas) {
    if (!rect) return {};
    const Rectf r = rect->GetRect();
    const std::optional<PixelGrid> grid = PixelGrid::Of(rect, canvas);
    if (!grid) return r;
    const Vector2f middle{r.x + r.width / 2, r.y + r.height / 2};
    const float left = grid->Snap({r.x, middle.y}).x, right = grid->Snap({r.GetXMax(), middle.y}).x;
    const float bottom = grid->Snap({middle.x, r.y}).y, top = grid->Snap({middle.x, r.GetYMax()}).y;
    return {left, bottom, right - left, top - bottom};
}

} // namespace UI::RectTransformUtility
