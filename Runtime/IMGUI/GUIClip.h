#pragma once
#include "Runtime/IMGUI/GUIEvent.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include <vector>

/// Half-open: the left and top edges are inside.
constexpr bool RectContainsPoint(const Rectf& rect, Vector2f point) {
    return point.x >= rect.x && point.x < rect.GetXMax() && point.y >= rect.y && point.y < rect.GetYMax();
}
Rectf IntersectGUIRects(const Rectf& a, const Rectf& b); // empty, not negative, where they don't overlap

struct GUIClipRecord {
    Rectf visibleRect;     // clipped by all parents, in screen coordinates before the GUI matrix
    Vector2f scrollOffset; // from its corner to the local origin, including what parents cut off at the left and top
    Vector2f renderOffset;
};

/// The nested rectangles that confine drawing and the pointer. Each change translates the event's pointer into the
/// innermost one's coordinates, and during a Repaint sets the device up to draw there. Misuse is reported and ignored.
class GUIClipState {
public:
    // Called around a pass. In between, the stack has a root clip that is larger than any screen.
    void Begin(GUIEventRecord& event);
    void End(GUIEventRecord& event);   // restores the event's screen coordinates; reports unbalanced clips
    void Clear(GUIEventRecord& event); // like End, without the report

    void Push(GUIEventRecord& event, const Rectf& rect, Vector2f scrollOffset, Vector2f renderOffset, bool resetOffset);
    void Pop(GUIEventRecord& event);
    size_t GetDepth() const { return m_Stack.size(); }

    const Matrix4x4f& GetMatrix() const { return m_Matrix; } // from GUI space to the screen
    void SetMatrix(GUIEventRecord& event, const Matrix4x4f& matrix);

    Vector2f Unclip(Vector2f screenPoint) const; // from the screen to local coordinates
    const Rectf& GetVisibleLocalRect() const { return m_VisibleLocalRect; }
    bool IsMouseInsideClip() const { return m_MouseInsideClip; }

private:
    Vector2f ToGUISpace(Vector2f screenPoint) const;
    void Apply(GUIEventRecord& event);

    std::vector<GUIClipRecord> m_Stack;
    Matrix4x4f m_Matrix, m_InverseMatrix;
    Vector2f m_AbsoluteMousePosition, m_AbsoluteDelta;
    Rectf m_VisibleLocalRect;
    bool m_MouseInsideClip = false;
};
