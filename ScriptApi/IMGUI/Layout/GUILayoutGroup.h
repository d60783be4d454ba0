#pragma once
#include "ScriptApi/IMGUI/Layout/GUILayoutEntry.h"
#include <memory>

namespace UlmarEngine {

/// Stacks its entries from the top down, or from left to right. The margins of neighbours collapse to the larger one.
/// Room beyond the minimums is shared in proportion up to the maximums, and from there by the stretch factors. A group
/// without a style hands its children's outer margins on to its parent.
class GUILayoutGroup : public GUILayoutEntry {
public:
    static constexpr int32_t kNoWindow = -1;
    GUILayoutGroup() : GUILayoutEntry(0, 0, 0, 0, GUIStyle::none()) {}

    template <class Entry> Entry& Add(std::unique_ptr<Entry> entry) {
        return static_cast<Entry&>(*entries.emplace_back(std::move(entry)));
    }
    GUILayoutEntry& GetNext(); ///< throws ArgumentException past the last recorded entry
    void ResetCursor() { cursor = 0; }

    GUILayoutSides margin() const override { return m_Margin; }
    void ApplyOptions(GUILayoutOptions options) override;
    void CalcWidth() override;
    void SetHorizontal(float x, float width) override;
    void CalcHeight() override;
    void SetVertical(float y, float height) override;
    String ToString(int32_t indent = 0) const override;

    std::pmr::vector<std::unique_ptr<GUILayoutEntry>> entries{&GetPool()};
    bool isVertical = true;
    bool resetCoords = false; ///< places the children from 0 on, as inside a clip
    float spacing = 0;        ///< between the children, beyond their margins
    bool isWindow = false;    ///< the root of a window that takes the size of its contents
    int32_t windowID = kNoWindow;

protected:
    void ApplyStyleSettings(const Ref<GUIStyle>& style) override;

    int32_t stretchableCountX = 100, stretchableCountY = 100;
    bool userSpecifiedWidth = false, userSpecifiedHeight = false; ///< the group keeps its children's margins inside
    float childMinWidth = 100, childMaxWidth = 100, childMinHeight = 100, childMaxHeight = 100;

private:
    struct Axis;
    struct OuterMargins {
        int32_t before = 0, after = 0;
    };
    static const Axis kHorizontal, kVertical;

    void Calc(const Axis& axis);
    OuterMargins MeasureAlong(const Axis& axis);
    OuterMargins MeasureAcross(const Axis& axis);
    void Place(const Axis& axis, float position, float size);
    void PlaceAlong(const Axis& axis, float position, float size);
    void PlaceAcross(const Axis& axis, float position, float size);
    bool IsStyled() const { return m_Style != GUIStyle::none(); }

    size_t cursor = 0;
    GUILayoutSides m_Margin;
};

} // namespace UlmarEngine
