#include "Runtime/IMGUI/GUIClip.h"
#include "Runtime/Core/Report.h"
#include "Runtime/IMGUI/GUIRendering.h"
#include <cassert>

static constexpr float kRootMargin = 10000, kRootSize = 40000; // pixels

Rectf IntersectGUIRects(const Rectf& a, const Rectf& b) {
    const float left = std::max(a.x, b.x), top = std::max(a.y, b.y);
    const float right = std::min(a.GetXMax(), b.GetXMax()), bottom = std::min(a.GetYMax(), b.GetYMax());
    return {left, top, std::max(right, left) - left, std::max(bottom, top) - top};
}

void GUIClipState::Begin(GUIEventRecord& event) {
    m_AbsoluteMousePosition = event.mousePosition;
    m_AbsoluteDelta = event.delta;
    m_Matrix = m_InverseMatrix = {};
    m_Stack.assign(1, {{-kRootMargin, -kRootMargin, kRootSize, kRootSize}, {kRootMargin, kRootMargin}, {}});
    Apply(event);
}

void GUIClipState::End(GUIEventRecord& event) {
    // For a used or ignored event, OnGUI may have returned early and left clips open.
    if (event.type != GUIEventType::Ignore && event.type != GUIEventType::Used) {
        if (m_Stack.empty())
            ReportError("GUI Error: You are popping more GUIClips than you are pushing. Make sure they are balanced)");
        if (m_Stack.size() > 1)
            ReportError("GUI Error: You are pushing more GUIClips than you are popping. Make sure they are balanced)");
    }
    Clear(event);
}

void GUIClipState::Clear(GUIEventRecord& event) {
    if (m_Stack.empty()) return;
    m_Stack.clear();
    event.mousePosition = m_AbsoluteMousePosition;
    event.delta = m_AbsoluteDelta;
}

void GUIClipState::Push(GUIEventRecord& event, const Rectf& rect, Vector2f scrollOffset, Vector2f renderOffset,
                        bool resetOffset) {
    if (m_Stack.empty()) return ReportError("GUIClip pushing empty stack not allowed.");
    const GUIClipRecord parent = m_Stack.back();
    const Vector2f corner = {rect.x + (parent.visibleRect.x + parent.scrollOffset.x),
                             rect.y + (parent.visibleRect.y + parent.scrollOffset.y)};
    const Rectf visible = IntersectGUIRects({corner.x, corner.y, rect.width, rect.height}, parent.visibleRect);
    const Vector2f visibleCorner = {visible.x, visible.y};
    const Vector2f scroll = scrollOffset + (corner - visibleCorner);
    m_Stack.push_back({visible, scroll, renderOffset + (resetOffset ? scroll + visibleCorner : parent.renderOffset)});
    Apply(event);
}

void GUIClipState::Pop(GUIEventRecord& event) {
    if (m_Stack.size() < 2) return ReportError("Invalid GUIClip stack popping");
    m_Stack.pop_back();
    Apply(event);
}

void GUIClipState::SetMatrix(GUIEventRecord& event, const Matrix4x4f& matrix) {
    Matrix4x4f inverse;
    if (!Matrix4x4f::Invert(matrix, inverse))
        return ReportError(
            "Ignoring invalid matrix assinged to GUI.matrix - the matrix needs to be invertible. Did you "
            "scale by 0 on Z-axis?");
    m_Matrix = matrix;
    m_InverseMatrix = inverse;
    if (!m_Stack.empty()) Apply(event);
}

Vector2f GUIClipState::ToGUISpace(Vector2f point) const {
    auto row = [&](int index) {
        return m_InverseMatrix.Get(index, 0) * point.x + m_InverseMatrix.Get(index, 1) * point.y +
               m_InverseMatrix.Get(index, 3);
    };
    constexpr float kSmallestW = 1e-7f;
    const float w = row(3);
    return std::abs(w) > kSmallestW ? Vector2f{row(0) / w, row(1) / w} : Vector2f{};
}

Vector2f GUIClipState::Unclip(Vector2f screenPoint) const {
    if (m_Stack.empty()) return ToGUISpace(screenPoint);
    const GUIClipRecord& top = m_Stack.back();
    return ToGUISpace(screenPoint) - (top.scrollOffset + Vector2f{top.visibleRect.x, top.visibleRect.y});
}

void GUIClipState::Apply(GUIEventRecord& event) {
    assert(!m_Stack.empty());
    const auto& [visible, scroll, renderOffset] = m_Stack.back();
    event.mousePosition = Unclip(m_AbsoluteMousePosition);
    if (event.type != GUIEventType::ScrollWheel)
        event.delta = event.mousePosition - Unclip(m_AbsoluteMousePosition - m_AbsoluteDelta);
    m_MouseInsideClip = RectContainsPoint(visible, ToGUISpace(m_AbsoluteMousePosition));
    m_VisibleLocalRect = {-scroll.x, -scroll.y, visible.width, visible.height};
    if (event.type != GUIEventType::Repaint) return;

    Matrix4x4f localToScreen = m_Matrix;
    localToScreen.Translate({std::floor(visible.x - renderOffset.x + 0.5f) + scroll.x,
                             std::floor(visible.y - renderOffset.y + 0.5f) + scroll.y, 0});
    SetUpGUIDrawing(localToScreen);
    SetGUIClipRect(m_VisibleLocalRect);
}
