#include "Toolkit/Utilities/BrixMath.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Screen.h"
#include "ScriptApi/Services/Application.h"
#include "Toolkit/Core/FixedTexts.h"

namespace UlmarEngine::Brix {

constexpr float kHalfTurn = 180, kFullTurn = 360;
constexpr float kDesktopDPI = 96, kMobileDPI = 160; // assumed if the screen doesn't state its density
constexpr float kStrengthUnit = 0.001f;             // the part of the way that a strength of 1 covers in a millisecond
constexpr float kDampenedWayPerStep = 0.06f; // a millisecond in 60ths of a second, the unit of dampened velocities

// Numbers

int BrixMath::RepeatIndex(int val, int max) {
    if (max < 1) return 0;
    const int remainder = val % max;
    return remainder < 0 ? remainder + max : remainder;
}

float BrixMath::WrapAngle(float angle) {
    if (std::isinf(angle)) return 0;
    angle = std::fmod(angle, kFullTurn);
    if (angle > kHalfTurn) return angle - kFullTurn;
    return angle < -kHalfTurn ? angle + kFullTurn : angle;
}

float BrixMath::RotateTowards(float from, float to, float maxAngle) {
    const float turn = WrapAngle(to - from);
    return from + (Mathf::Abs(turn) > maxAngle ? maxAngle * Mathf::Sign(turn) : turn);
}

int BrixMath::AdjustByDPI(float height) {
    float dpi = Screen::dpi();
    if (!(dpi > 0)) {
        const RuntimePlatform platform = Application::platform();
        const bool isMobile = platform == RuntimePlatform::IPhonePlayer || platform == RuntimePlatform::Android;
        dpi = isMobile ? kMobileDPI : kDesktopDPI;
    }
    return EvenAbove(Mathf::RoundToInt(kDesktopDPI / dpi * height));
}

// Digits and colours

int BrixMath::HexToDecimal(char16_t ch) {
    if (ch >= u'0' && ch <= u'9') return ch - u'0';
    if (ch >= u'a' && ch <= u'f') return ch - u'a' + 10;
    if (ch >= u'A' && ch <= u'F') return ch - u'A' + 10;
    return 15;
}

char16_t BrixMath::DecimalToHexChar(int num) { return char16_t(num < 10 ? u'0' + num : u'A' + std::min(num, 15) - 10); }
String BrixMath::DecimalToHex8(int num) { return Script::ToString(num & 0xFF, "X2"); }
String BrixMath::DecimalToHex24(int num) { return Script::ToString(num & 0xFFFFFF, "X6"); }
String BrixMath::DecimalToHex32(int num) { return Script::ToString(uint32_t(num), "X8"); }

String BrixMath::IntToBinary(int val, int bits) {
    std::string digits;
    for (; bits > 0; --bits) {
        if (bits == 24 || bits == 16 || bits == 8) digits += FixedTexts::kByteSeparator;
        digits += uint32_t(val) >> (bits - 1) % 32 & 1 ? '1' : '0';
    }
    return digits;
}

int BrixMath::ColorToInt(const Color& c) {
    const auto byte = [](float channel) { return uint32_t(Mathf::RoundToInt(channel * 255)); };
    return int(byte(c.r) << 24 | byte(c.g) << 16 | byte(c.b) << 8 | byte(c.a));
}

Color BrixMath::IntToColor(int val) {
    const auto channel = [val](int shift) { return float(val >> shift & 0xFF) * (1 / 255.0f); };
    return {channel(24), channel(16), channel(8), channel(0)};
}

// Rectangles. Pivots are numbered row by row from the top left.

Vector2 BrixMath::GetPivotOffset(UIWidget::Pivot pv) {
    const int index =
        pv < UIWidget::Pivot::TopLeft || pv > UIWidget::Pivot::BottomRight ? int(UIWidget::Pivot::Center) : int(pv);
    const int column = index % 3, row = index / 3;
    return {float(column) * 0.5f, 1 - float(row) * 0.5f};
}

UIWidget::Pivot BrixMath::GetPivot(const Vector2& offset) {
    const int column = offset.x == 0 ? 0 : offset.x == 1 ? 2 : 1;
    const int row = offset.y == 1 ? 0 : offset.y == 0 ? 2 : 1;
    return UIWidget::Pivot(row * 3 + column);
}

Rect BrixMath::ConvertToTexCoords(const Rect& rect, int width, int height) {
    if (width == 0 || height == 0) return rect;
    const float w = float(width), h = float(height);
    return Rect::MinMaxRect(rect.xMin() / w, 1 - rect.yMax() / h, rect.xMax() / w, 1 - rect.yMin() / h);
}

Rect BrixMath::ConvertToPixels(const Rect& rect, int width, int height, bool round) {
    const float w = float(width), h = float(height);
    const Rect pixels =
        Rect::MinMaxRect(rect.xMin() * w, (1 - rect.yMax()) * h, rect.xMax() * w, (1 - rect.yMin()) * h);
    return round ? MakePixelPerfect(pixels) : pixels;
}

Rect BrixMath::MakePixelPerfect(const Rect& rect) {
    return Rect::MinMaxRect(Mathf::Round(rect.xMin()), Mathf::Round(rect.yMin()), Mathf::Round(rect.xMax()),
                            Mathf::Round(rect.yMax()));
}

Rect BrixMath::MakePixelPerfect(const Rect& rect, int width, int height) {
    return ConvertToTexCoords(ConvertToPixels(rect, width, height, true), width, height);
}

Vector2 BrixMath::ConstrainRect(const Vector2& minRect, const Vector2& maxRect, Vector2 minArea, Vector2 maxArea) {
    Vector2 offset;
    for (int axis = 0; axis < 2; ++axis) {
        const float excess = (maxRect[axis] - minRect[axis]) - (maxArea[axis] - minArea[axis]);
        if (excess > 0) {
            minArea[axis] -= excess;
            maxArea[axis] += excess;
        }
        if (minRect[axis] < minArea[axis]) offset[axis] += minArea[axis] - minRect[axis];
        if (maxRect[axis] > maxArea[axis]) offset[axis] -= maxRect[axis] - maxArea[axis];
    }
    return offset;
}

float BrixMath::DistancePointToLineSegment(const Vector2& point, const Vector2& a, const Vector2& b) {
    const float sqrLength = (b - a).sqrMagnitude();
    const float along = sqrLength == 0 ? 0 : Vector2::Dot(point - a, b - a) / sqrLength;
    return (point - Vector2::Lerp(a, b, along)).magnitude();
}

float BrixMath::DistanceToRectangle(const std::array<Vector2, 4>& screenPoints, const Vector2& mousePos) {
    bool isInside = false; // found by the even-odd rule
    float closest = INFINITY;
    for (size_t i = 0; i < screenPoints.size(); ++i) {
        const Vector2 p = screenPoints[(i + 1) % screenPoints.size()], q = screenPoints[i];
        if ((p.y > mousePos.y) != (q.y > mousePos.y) &&
            mousePos.x < (q.x - p.x) * (mousePos.y - p.y) / (q.y - p.y) + p.x)
            isInside = !isInside;
        closest = Mathf::Min(closest, DistancePointToLineSegment(mousePos, q, p));
    }
    return isInside ? 0 : closest;
}

float BrixMath::DistanceToRectangle(const Corners& worldPoints, const Vector2& mousePos, const Ref<Camera>& cam) {
    std::array<Vector2, 4> screenPoints;
    for (size_t i = 0; i < screenPoints.size(); ++i) screenPoints[i] = cam->WorldToScreenPoint(worldPoints[i]);
    return DistanceToRectangle(screenPoints, mousePos);
}

// Springs

static int ToSteps(float deltaTime) { return Mathf::RoundToInt(Mathf::Min(deltaTime, 1.0f) * 1000); }

float BrixMath::SpringLerp(float strength, float deltaTime) { return SpringLerp(0, 1, strength, deltaTime); }

float BrixMath::SpringLerp(float from, float to, float strength, float deltaTime) {
    for (int steps = ToSteps(deltaTime); steps > 0; --steps) from = Mathf::Lerp(from, to, strength * kStrengthUnit);
    return from;
}

Vector2 BrixMath::SpringLerp(const Vector2& from, const Vector2& to, float strength, float deltaTime) {
    return Vector2::Lerp(from, to, SpringLerp(strength, deltaTime));
}

Vector3 BrixMath::SpringLerp(const Vector3& from, const Vector3& to, float strength, float deltaTime) {
    return Vector3::Lerp(from, to, SpringLerp(strength, deltaTime));
}

Quaternion BrixMath::SpringLerp(const Quaternion& from, const Quaternion& to, float strength, float deltaTime) {
    return Quaternion::Slerp(from, to, SpringLerp(strength, deltaTime));
}

Vector3 BrixMath::SpringDampen(Vector3& velocity, float strength, float deltaTime) {
    const float keptPerStep = Mathf::Max(1 - strength * kStrengthUnit, 0.0f);
    const float steps = float(ToSteps(deltaTime));
    const float kept = Mathf::Pow(keptPerStep, steps);
    // The integral of the exponential decay, and its limit where nothing decays.
    const Vector3 way = velocity * (keptPerStep == 1 ? steps : (kept - 1) / Mathf::Log(keptPerStep));
    velocity = velocity * kept;
    return way * kDampenedWayPerStep;
}

Vector2 BrixMath::SpringDampen(Vector2& velocity, float strength, float deltaTime) {
    Vector3 spatial = velocity;
    const Vector3 way = SpringDampen(spatial, strength, deltaTime);
    velocity = spatial;
    return way;
}

} // namespace UlmarEngine::Brix
