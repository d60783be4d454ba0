#pragma once
#include "ScriptApi/IMGUI/GUIStyle.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutOption.h"
#include <memory_resource>

namespace UlmarEngine {

/// The values of a RectOffset.
struct GUILayoutSides {
    int32_t left = 0, right = 0, top = 0, bottom = 0;
    static GUILayoutSides Of(const Ref<RectOffset>& offset) {
        return {offset->left(), offset->right(), offset->top(), offset->bottom()};
    }
};

/// A leaf of the layout tree: the sizes that a control would like, and the rectangle that it got, in pixels. The tree
/// is recorded during a Layout event and then placed in four passes: CalcWidth from the leaves up, SetHorizontal from
/// the root down, CalcHeight, SetVertical. Widths come first, because the height of wrapped text depends on them.
class GUILayoutEntry {
public:
    static constexpr Rect kDummyRect{0, 0, 1, 1}; ///< placeholder that controls get while the tree is recorded

    GUILayoutEntry(float minWidth, float maxWidth, float minHeight, float maxHeight, const Ref<GUIStyle>& style);
    GUILayoutEntry(float minWidth, float maxWidth, float minHeight, float maxHeight, const Ref<GUIStyle>& style,
                   GUILayoutOptions options);
    GUILayoutEntry(const GUILayoutEntry&) = delete;
    virtual ~GUILayoutEntry() = default;

    // Every event records a new tree, so entries come from a pool.
    static void* operator new(size_t size) { return GetPool().allocate(size); }
    static void operator delete(void* entry, size_t size) { GetPool().deallocate(entry, size); }

    const Ref<GUIStyle>& style() const { return m_Style; }
    void SetStyle(const Ref<GUIStyle>& style) { ApplyStyleSettings(style); }
    virtual GUILayoutSides margin() const { return GUILayoutSides::Of(m_Style->margin()); }
    virtual void ApplyOptions(GUILayoutOptions options);

    virtual void CalcWidth() {}
    virtual void SetHorizontal(float x, float width);
    virtual void CalcHeight() {}
    virtual void SetVertical(float y, float height);

    virtual String ToString(int32_t indent = 0) const;

    float minWidth, maxWidth; ///< a group with a maximum of 0 takes the maximum of its children
    float minHeight, maxHeight;
    Rect rect;
    int32_t stretchWidth = 0, stretchHeight = 0; ///< share of the room that remains beyond the maximums

protected:
    static std::pmr::memory_resource& GetPool();
    virtual void ApplyStyleSettings(const Ref<GUIStyle>& style);

    Ref<GUIStyle> m_Style;
};

} // namespace UlmarEngine
