#include "Platform/App/Geometry.h"
#include <algorithm>
#include <cmath>

namespace App {
bool Rect::Contains(Point point) const {
    return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;
}

Rect Rect::Union(const Rect& other) const {
    if (IsEmpty()) return other;
    if (other.IsEmpty()) return *this;
    double left = std::min(x, other.x), top = std::min(y, other.y);
    double right = std::max(x + width, other.x + other.width), bottom = std::max(y + height, other.y + other.height);
    return {left, top, right - left, bottom - top};
}

AffineTransform AffineTransform::Rotation(double radians) {
    double sine = std::sin(radians), cosine = std::cos(radians);
    return {cosine, sine, -sine, cosine, 0, 0};
}

AffineTransform AffineTransform::Then(const AffineTransform& next) const {
    return {a * next.a + b * next.c,
            a * next.b + b * next.d,
            c * next.a + d * next.c,
            c * next.b + d * next.d,
            tx * next.a + ty * next.c + next.tx,
            tx * next.b + ty * next.d + next.ty};
}

AffineTransform AffineTransform::Inverse() const {
    double determinant = a * d - b * c;
    if (determinant == 0) return *this;
    return {d / determinant,
            -b / determinant,
            -c / determinant,
            a / determinant,
            (c * ty - d * tx) / determinant,
            (b * tx - a * ty) / determinant};
}

Point AffineTransform::Apply(Point point) const {
    return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty};
}
} // namespace App
