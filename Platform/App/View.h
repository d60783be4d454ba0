#pragma once
#include "Platform/App/Canvas.h"
#include "Platform/App/Input/Touch.h"
#include "Platform/App/Screen.h"
#include <cstdint>
#include <vector>

namespace Gles {
struct Layer;
}

namespace App {
class Window;

/// A rectangle of a window that shows something and can be touched. Parents don't own their subviews, and either may be
/// destroyed first.
class View {
public:
    explicit View(const Rect& frame = {});
    virtual ~View();
    View(const View&) = delete;
    View& operator=(const View&) = delete;

    View* GetParent() const { return m_Parent; }
    const std::vector<View*>& GetSubviews() const { return m_Subviews; } // the last is in front
    Window* GetWindow();
    void AddSubview(View& view); // in front; removes it from its previous parent
    void RemoveFromParent();
    void BringToFront();

    // The frame is the box around the bounds in the parent, after they were transformed about the centre.
    Rect GetFrame() const;
    void SetFrame(const Rect& frame);
    Rect GetBounds() const { return m_Bounds; }
    void SetBounds(const Rect& bounds);
    Point GetCenter() const { return m_Center; }
    void SetCenter(Point center) { m_Center = center; }
    const AffineTransform& GetTransform() const { return m_Transform; }
    void SetTransform(const AffineTransform& transform) { m_Transform = transform; }
    Point ConvertToParent(Point point) const;
    Point ConvertFromParent(Point point) const;
    Point ConvertFromWindow(Point point) const;
    Point ConvertToWindow(Point point) const;
    Rect ConvertFromWindow(const Rect& rect) const;

    bool hidden = false;
    bool flexible = false; // grows and shrinks with its parent
    bool touchable = true; // otherwise touches go through it

    double GetContentScale() const { return m_ContentScale; } // pixels per point
    void SetContentScale(double scale);                       // also sets that of all subviews

    Color backgroundColor;

    void SetNeedsLayout() { m_NeedsLayout = true; }
    void LayoutIfNeeded(); // also lays out all subviews

    virtual Size SizeThatFits(Size) const { return m_Bounds.GetSize(); }
    virtual void Draw(Canvas&) {}                       // in its bounds, over its background
    virtual Gles::Layer* GetLayer() { return nullptr; } // null unless OpenGL ES draws the view
    virtual void LayoutSubviews() {}
    /// Gets all events of touches that began in this view. By default they go on to the parent.
    virtual void TouchesChanged(TouchPhase phase, const TouchEvent& event) {
        if (m_Parent) m_Parent->TouchesChanged(phase, event);
    }

private:
    void Resize(Size size);

    View* m_Parent = nullptr;
    std::vector<View*> m_Subviews;
    Rect m_Bounds;
    Point m_Center;
    AffineTransform m_Transform;
    double m_ContentScale = 1;
    bool m_NeedsLayout = true;
};
} // namespace App
