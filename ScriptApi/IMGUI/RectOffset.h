#pragma once
#include "ScriptApi/Math/Rect.h"

namespace UlmarEngine {

class GUIStyle;

/// Widths in pixels along the four sides of a rectangle. It stands alone, or is a view of a style's border, margin or
/// padding; a view that outlives its style keeps the last values. Fields of this type are stored with their script.
class RectOffset : public ScriptObject {
public:
    static void Describe(Description<RectOffset>& type);
    RectOffset();
    RectOffset(int32_t left, int32_t right, int32_t top, int32_t bottom);
    RectOffset(GUIStyle& sourceStyle, void* source) : m_Ptr(source), m_SourceStyle(&sourceStyle) {}
    RectOffset(const RectOffset&) = delete;
    ~RectOffset() override;

    int32_t left() const;
    int32_t right() const;
    int32_t top() const;
    int32_t bottom() const;
    void SetLeft(int32_t value);
    void SetRight(int32_t value);
    void SetTop(int32_t value);
    void SetBottom(int32_t value);
    int32_t horizontal() const; ///< left and right together
    int32_t vertical() const;

    Rect Remove(const Rect& rect) const; ///< shrinks the rectangle by the four widths
    String ToString() const override;

private:
    friend class GUIStyle;
    void LeaveSourceStyle();

    void* m_Ptr; ///< the engine object behind this one
    /// The style that owns m_Ptr, or null. It isn't a counted reference, since the style refers to this object.
    GUIStyle* m_SourceStyle = nullptr;
};

} // namespace UlmarEngine
