/*
 * Keeps a tree of views and converts points between them. A view's place is stored as bounds,
 * centre and transform, and its frame is computed from these. Changes of size pass through Resize,
 * which stretches flexible subviews and requests a layout; LayoutIfNeeded later carries it out
 * from parent to child.
 */
#include "Platform/App/View.h"
#include "Platform/App/Input/TouchDispatcher.h"
#include "Platform/App/Window.h"
#include <algorithm>
#include <cassert>
#include <cmath>

namespace App {
View::View(const Rect& frame) { SetFrame(frame); }

View::~View() {
    RemoveFromParent();
    for (View* view : m_Subviews) view->m_Parent = nullptr;
    ForgetTouchesOf(*this);
}

Window* View::GetWindow() {
    View* top = this;
    while (top->m_Parent) top = top->m_Parent;
    return dynamic_cast<Window*>(top);
}

void View::AddSubview(View& view) {
    assert(&view != this);
    view.RemoveFromParent();
    view.m_Parent = this;
    m_Subviews.push_back(&view);
    m_NeedsLayout = true;
}

void View::RemoveFromParent() {
    if (m_Parent) std::erase(m_Parent->m_Subviews, this);
    m_Parent = nullptr;
}

void View::BringToFront() {
    if (!m_Parent) return;
    auto& views = m_Parent->m_Subviews;
    // Moves this view to the end and keeps the order of the rest: for A, the list A, B, C becomes
    // B, C, A.
    std::rotate(std::find(views.begin(), views.end(), this), views.end() - 1, views.end());
}

static Size Transformed(const AffineTransform& t, Size size) {
    // The box around the turned size: a quarter turn (a = 0, b = 1, c = -1, d = 0) makes 480 by
    // 320 of 320 by 480.
    return {std::abs(size.width * t.a) + std::abs(size.height * t.c),
            std::abs(size.width * t.b) + std::abs(size.height * t.d)};
}

Rect View::GetFrame() const {
    Size size = Transformed(m_Transform, m_Bounds.GetSize());
    return {m_Center.x - size.width / 2, m_Center.y - size.height / 2, size.width, size.height};
}

void View::SetFrame(const Rect& frame) {
    m_Center = {frame.x + frame.width / 2, frame.y + frame.height / 2};
    Resize(Transformed(m_Transform.Inverse(), frame.GetSize()));
}

void View::SetBounds(const Rect& bounds) {
    m_Bounds.x = bounds.x;
    m_Bounds.y = bounds.y;
    Resize(bounds.GetSize());
}

void View::Resize(Size size) {
    double wider = size.width - m_Bounds.width, higher = size.height - m_Bounds.height;
    if (wider == 0 && higher == 0) return;
    m_Bounds.width = size.width;
    m_Bounds.height = size.height;
    m_NeedsLayout = true;
    for (View* view : m_Subviews) {
        if (!view->flexible) continue;
        Rect frame = view->GetFrame();
        // From 320 by 480 to 480 by 320 the differences are 160 and -160, so a subview of 300 by
        // 400 becomes 460 by 240.
        view->SetFrame({frame.x, frame.y, frame.width + wider, frame.height + higher});
    }
}

void View::SetContentScale(double scale) {
    if (scale != m_ContentScale) m_NeedsLayout = true;
    m_ContentScale = scale;
    // Passed on even if unchanged, since a subview added later may have another scale.
    for (View* view : m_Subviews) view->SetContentScale(scale);
}

void View::LayoutIfNeeded() {
    if (m_NeedsLayout) {
        // Cleared first, so that a layout requested by LayoutSubviews itself isn't lost.
        m_NeedsLayout = false;
        LayoutSubviews();
    }
    // By index, because a layout that adds subviews would invalidate iterators.
    for (size_t i = 0; i < m_Subviews.size(); ++i) m_Subviews[i]->LayoutIfNeeded();
}

static Point MiddleOf(const Rect& rect) { return {rect.x + rect.width / 2, rect.y + rect.height / 2}; }

Point View::ConvertToParent(Point point) const {
    Point middle = MiddleOf(m_Bounds);
    Point turned = m_Transform.Apply({point.x - middle.x, point.y - middle.y});
    return {turned.x + m_Center.x, turned.y + m_Center.y};
}

Point View::ConvertFromParent(Point point) const {
    Point middle = MiddleOf(m_Bounds);
    Point turned = m_Transform.Inverse().Apply({point.x - m_Center.x, point.y - m_Center.y});
    return {turned.x + middle.x, turned.y + middle.y};
}

Point View::ConvertFromWindow(Point point) const {
    // Goes up to the root first and converts on the way back down; the root's own centre and
    // transform don't count.
    return m_Parent ? ConvertFromParent(m_Parent->ConvertFromWindow(point)) : point;
}

Point View::ConvertToWindow(Point point) const {
    return m_Parent ? m_Parent->ConvertToWindow(ConvertToParent(point)) : point;
}

Rect View::ConvertFromWindow(const Rect& rect) const {
    Point a = ConvertFromWindow(Point{rect.x, rect.y}),
          b = ConvertFromWindow(Point{rect.x + rect.width, rect.y + rect.height});
    // A turn can swap the sides on which the two corners lie, hence the minimum and the absolute
    // value.
    return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
}
} // namespace App
