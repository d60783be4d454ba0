#pragma once
#include "ScriptApi/Math/Rect.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

/// The toolkit's mathematics. Sizes are rounded with Mathf::RoundToInt, whose halves go away from 0; positions and
/// edges with RoundHalfUp, so that they snap alike on both sides of the origin.
struct BrixMath {
    static constexpr int kMinWidgetSize = 2, kMaxWidgetSize = 100000;

    // Numbers. Angles are in degrees.
    static float Lerp(float from, float to, float factor) { return from * (1 - factor) + to * factor; } ///< unclamped
    static int RoundHalfUp(float value) { return Mathf::FloorToInt(value + 0.5f); }
    static int EvenBelow(int value) { return value & ~1; } ///< 3 gives 2, -3 gives -4
    static int EvenAbove(int value) { return value < INT32_MAX ? EvenBelow(value + 1) : value - 1; }
    static int ClampIndex(int val, int max) { return val < 0 ? 0 : val < max ? val : max - 1; }
    static int RepeatIndex(int val, int max); ///< modulo, never negative
    static float WrapAngle(float angle);      ///< into -180 to 180
    static float Wrap01(float val) { return val - float(Mathf::FloorToInt(val)); }
    static float RotateTowards(float from, float to, float maxAngle);
    static int AdjustByDPI(float height); ///< converts pixels of this screen to 96 dpi, as an even number

    // Digits and colours. A colour in a number is 0xRRGGBBAA.
    static int HexToDecimal(char16_t ch); ///< 15 if ch is not a digit
    static char16_t DecimalToHexChar(int num);
    static String DecimalToHex8(int num);
    static String DecimalToHex24(int num);
    static String DecimalToHex32(int num);
    static String IntToBinary(int val, int bits);
    static int ColorToInt(const Color& c); ///< a channel outside 0 to 1 spills into its neighbours
    static Color IntToColor(int val);
    static Color HexToColor(uint32_t val) { return IntToColor(int(val)); }

    // Rectangles. Pixels count from the top left, texture coordinates from the bottom left.
    static Vector2 GetPivotOffset(UIWidget::Pivot pv);
    static UIWidget::Pivot GetPivot(const Vector2& offset);
    static Rect ConvertToTexCoords(const Rect& rect, int width, int height);
    static Rect ConvertToPixels(const Rect& rect, int width, int height, bool round);
    static Rect MakePixelPerfect(const Rect& rect);
    static Rect MakePixelPerfect(const Rect& rect, int width, int height); ///< for texture coordinates
    /// The offset that moves a rectangle into an area or, if the rectangle is larger, makes it cover the area.
    static Vector2 ConstrainRect(const Vector2& minRect, const Vector2& maxRect, Vector2 minArea, Vector2 maxArea);
    static float DistancePointToLineSegment(const Vector2& point, const Vector2& a, const Vector2& b);
    static float DistanceToRectangle(const std::array<Vector2, 4>& screenPoints, const Vector2& mousePos); ///< 0 inside
    static float DistanceToRectangle(const Corners& worldPoints, const Vector2& mousePos, const Ref<Camera>& cam);

    // Springs: strength is the part of the remaining way, in thousandths, that is covered each millisecond. The result
    // does not depend on the frame rate.
    static float SpringLerp(float strength, float deltaTime);
    static float SpringLerp(float from, float to, float strength, float deltaTime);
    static Vector2 SpringLerp(const Vector2& from, const Vector2& to, float strength, float deltaTime);
    static Vector3 SpringLerp(const Vector3& from, const Vector3& to, float strength, float deltaTime);
    static Quaternion SpringLerp(const Quaternion& from, const Quaternion& to, float strength, float deltaTime);
    /// Slows the velocity, which is in units per 60th of a second, and returns the distance covered.
    static Vector2 SpringDampen(Vector2& velocity, float strength, float deltaTime);
    static Vector3 SpringDampen(Vector3& velocity, float strength, float deltaTime);

    // The bounds of the enabled widgets on a transform and below it
    static Bounds CalculateAbsoluteWidgetBounds(const Ref<Transform>& trans); ///< in world space
    static Bounds CalculateRelativeWidgetBounds(const Ref<Transform>& trans, bool considerInactive = false);
    /// A panel with a clip region counts in place of its content.
    static Bounds CalculateRelativeWidgetBounds(const Ref<Transform>& relativeTo, const Ref<Transform>& content,
                                                bool considerInactive = false, bool considerChildren = true);

    // Moving and resizing, by whole units. Anchors follow.
    static void MoveWidget(const Ref<UIRect>& w, float x, float y) { MoveRect(w, x, y); }
    static void MoveRect(const Ref<UIRect>& rect, float x, float y);
    /// Drags the handle at a pivot by (x, y) in the parent's space. With Center, x and y are the wanted size.
    static void ResizeWidget(const Ref<UIWidget>& w, UIWidget::Pivot pivot, float x, float y, int minWidth,
                             int minHeight, int maxWidth = kMaxWidgetSize, int maxHeight = kMaxWidgetSize);
    /// Moves each edge along the widget's own axis.
    static void AdjustWidget(const Ref<UIWidget>& w, float left, float bottom, float right, float top,
                             int minWidth = kMinWidgetSize, int minHeight = kMinWidgetSize,
                             int maxWidth = kMaxWidgetSize, int maxHeight = kMaxWidgetSize);

    // Between the screen, the world and the UI
    static Vector2 ScreenToPixels(const Vector2& pos, const Ref<Transform>& relativeTo);
    static Vector2 ScreenToParentPixels(const Vector2& pos, const Ref<Transform>& relativeTo);
    /// Converts a point that worldCam sees to the space of relativeTo's parent, as uiCam shows it.
    static Vector3 WorldToLocalPoint(const Vector3& worldPos, const Ref<Camera>& worldCam, const Ref<Camera>& uiCam,
                                     const Ref<Transform>& relativeTo);
    // These put a transform of the UI over a point of the world.
    static void OverlayPosition(const Ref<Transform>& trans, const Vector3& worldPos, const Ref<Camera>& worldCam,
                                const Ref<Camera>& myCam);
    static void OverlayPosition(const Ref<Transform>& trans, const Vector3& worldPos, const Ref<Camera>& worldCam);
    static void OverlayPosition(const Ref<Transform>& trans, const Ref<Transform>& target);
};

} // namespace UlmarEngine::Brix
