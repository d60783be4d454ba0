#pragma once

namespace App {
// In points, from the top left corner, y down. A screen's scale is its pixels per point.

struct Point {
    double x = 0, y = 0;
    bool operator==(const Point&) const = default;
};

struct Size {
    double width = 0, height = 0;
    bool operator==(const Size&) const = default;
};

struct Rect {
    double x = 0, y = 0, width = 0, height = 0;

    Size GetSize() const { return {width, height}; }
    bool IsEmpty() const { return width <= 0 || height <= 0; }
    bool Contains(Point point) const;
    Rect Union(const Rect& other) const; // ignores an empty rectangle
    bool operator==(const Rect&) const = default;
};

/// x' = a x + c y + tx, y' = b x + d y + ty
struct AffineTransform {
    double a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    static AffineTransform Rotation(double radians);
    AffineTransform Then(const AffineTransform& next) const;
    AffineTransform Inverse() const; // the transform itself if it has no inverse
    Point Apply(Point point) const;
    bool operator==(const AffineTransform&) const = default;
};
} // namespace App
