/*
 * Keeps the four widths in an engine object and reaches them through native calls, so none is
 * cached here. m_SourceStyle decides who frees that object: when it is null, this RectOffset does;
 * otherwise the object is the style's, and a setter changes the style itself. LeaveSourceStyle
 * turns such a view into an owner.
 */
#include "ScriptApi/IMGUI/RectOffset.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {
namespace {
using RectOffsetGetter = Native<int32_t(const void* offset)>;
using RectOffsetSetter = Native<void(void* offset, int32_t value)>;

// A null original gives a fresh object, any other one a copy. Each result needs one
// cleanupRectOffset.
Native<void*(const void* original)> initRectOffset{"UlmarEngine.RectOffset::Init"};
Native<void(void* offset)> cleanupRectOffset{"UlmarEngine.RectOffset::Cleanup"};
RectOffsetGetter getLeft{"UlmarEngine.RectOffset::get_left"};
RectOffsetGetter getRight{"UlmarEngine.RectOffset::get_right"};
RectOffsetGetter getTop{"UlmarEngine.RectOffset::get_top"};
RectOffsetGetter getBottom{"UlmarEngine.RectOffset::get_bottom"};
RectOffsetGetter getHorizontal{"UlmarEngine.RectOffset::get_horizontal"};
RectOffsetGetter getVertical{"UlmarEngine.RectOffset::get_vertical"};
RectOffsetSetter setLeft{"UlmarEngine.RectOffset::set_left"};
RectOffsetSetter setRight{"UlmarEngine.RectOffset::set_right"};
RectOffsetSetter setTop{"UlmarEngine.RectOffset::set_top"};
RectOffsetSetter setBottom{"UlmarEngine.RectOffset::set_bottom"};
Native<Rect(const void* offset, const Rect&)> removeFrom{"UlmarEngine.RectOffset::INTERNAL_CALL_Remove"};
} // namespace

void RectOffset::Describe(Description<RectOffset>& type) {
    type.Class<ScriptObject>("UlmarEngine.RectOffset");
    type.Field("m_Ptr", &RectOffset::m_Ptr);
    type.Property("left", &RectOffset::left, &RectOffset::SetLeft);
    type.Property("right", &RectOffset::right, &RectOffset::SetRight);
    type.Property("top", &RectOffset::top, &RectOffset::SetTop);
    type.Property("bottom", &RectOffset::bottom, &RectOffset::SetBottom);
}

RectOffset::RectOffset() : m_Ptr(initRectOffset(nullptr)) {}
// Delegates first, so that m_Ptr exists before the setters write through it. Note the order: both
// sides, then top and bottom.
RectOffset::RectOffset(int32_t left, int32_t right, int32_t top, int32_t bottom) : RectOffset() {
    SetLeft(left);
    SetRight(right);
    SetTop(top);
    SetBottom(bottom);
}
RectOffset::~RectOffset() {
    // A view must leave m_Ptr alone, as the style still uses it.
    if (!m_SourceStyle) cleanupRectOffset(m_Ptr);
}
void RectOffset::LeaveSourceStyle() {
    // Has to run while the style's object still exists, since the copy is read from it. Clearing
    // m_SourceStyle then makes the destructor free the copy, which would leak otherwise.
    m_Ptr = initRectOffset(m_Ptr);
    m_SourceStyle = nullptr;
}

int32_t RectOffset::left() const { return getLeft(m_Ptr); }
int32_t RectOffset::right() const { return getRight(m_Ptr); }
int32_t RectOffset::top() const { return getTop(m_Ptr); }
int32_t RectOffset::bottom() const { return getBottom(m_Ptr); }
void RectOffset::SetLeft(int32_t value) { setLeft(m_Ptr, value); }
void RectOffset::SetRight(int32_t value) { setRight(m_Ptr, value); }
void RectOffset::SetTop(int32_t value) { setTop(m_Ptr, value); }
void RectOffset::SetBottom(int32_t value) { setBottom(m_Ptr, value); }
int32_t RectOffset::horizontal() const { return getHorizontal(m_Ptr); }
int32_t RectOffset::vertical() const { return getVertical(m_Ptr); }
// With left 1, right 2, top 3 and bottom 4, the rectangle (0, 0, 100, 50) becomes (1, 3, 97, 43).
Rect RectOffset::Remove(const Rect& rect) const { return removeFrom(m_Ptr, rect); }

String RectOffset::ToString() const {
    return Format("RectOffset (l:{0} r:{1} t:{2} b:{3})", left(), right(), top(), bottom());
}

} // namespace UlmarEngine
