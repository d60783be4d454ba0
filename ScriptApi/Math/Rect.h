#pragma once
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine {

/// A rectangle as a corner and a size. The size may be negative.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    static void Describe(Description<Rect>& type);
    static Rect MinMaxRect(float left, float top, float right, float bottom) {
        return {left, top, right - left, bottom - top};
    }

    Vector2 position() const { return {x, y}; }
    Vector2 size() const { return {width, height}; }
    Vector2 center() const { return {x + width * 0.5f, y + height * 0.5f}; }
    float xMin() const { return x; }
    float yMin() const { return y; }
    float xMax() const { return width + x; }
    float yMax() const { return height + y; }
    // Each moves one side; the other three stay.
    void SetXMin(float value) { *this = {value, y, xMax() - value, height}; }
    void SetYMin(float value) { *this = {x, value, width, yMax() - value}; }
    void SetXMax(float value) { width = value - x; }
    void SetYMax(float value) { height = value - y; }

    /// Excludes points on xMax and yMax. Always false for a negative size. Accepts a Vector3, too.
    bool Contains(const Vector2& point) const {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }

    bool operator==(const Rect&) const = default; ///< exact, unlike the == of vectors
    bool Equals(const Rect& other) const {
        return AreEqual(x, other.x) && AreEqual(y, other.y) && AreEqual(width, other.width) &&
               AreEqual(height, other.height);
    }
    int32_t GetHashCode() const { return HashFloats(x, width, y, height); }
    String ToString() const;
};

} // namespace UlmarEngine
