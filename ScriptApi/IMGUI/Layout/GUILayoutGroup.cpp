/*
 * Measures a group from its children and places them inside the rectangle that the group gets.
 * Calc runs the children's pass first and then combines their sizes, by MeasureAlong in the
 * direction of stacking and by MeasureAcross in the other; Place splits the same way. Both work
 * through an Axis, which picks the members for width or height. The sums, stretch counts and
 * margins found by Calc stay in the group for Place, so a direction must be calculated before it
 * is placed.
 */
#include "ScriptApi/IMGUI/Layout/GUILayoutGroup.h"
#include "ScriptApi/IMGUI/Event.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

/// The members that belong to one direction, so that each pass is written once.
struct GUILayoutGroup::Axis {
    bool isVertical;
    float GUILayoutEntry::*min, GUILayoutEntry::*max;
    int32_t GUILayoutEntry::*stretch;
    // Calls through these pointers are still virtual, so a nested group runs its own pass.
    void (GUILayoutEntry::*calc)();
    void (GUILayoutEntry::*place)(float position, float size);
    float GUILayoutGroup::*childMin, GUILayoutGroup::*childMax;
    int32_t GUILayoutGroup::*stretchableCount;
    bool GUILayoutGroup::*userSpecified;
    int32_t GUILayoutSides::*before, GUILayoutSides::*after;
    float (GUIStyle::*fixedSize)() const;
    bool (GUIStyle::*stretches)() const;
};

const GUILayoutGroup::Axis GUILayoutGroup::kHorizontal = {.isVertical = false,
                                                          .min = &GUILayoutEntry::minWidth,
                                                          .max = &GUILayoutEntry::maxWidth,
                                                          .stretch = &GUILayoutEntry::stretchWidth,
                                                          .calc = &GUILayoutEntry::CalcWidth,
                                                          .place = &GUILayoutEntry::SetHorizontal,
                                                          .childMin = &GUILayoutGroup::childMinWidth,
                                                          .childMax = &GUILayoutGroup::childMaxWidth,
                                                          .stretchableCount = &GUILayoutGroup::stretchableCountX,
                                                          .userSpecified = &GUILayoutGroup::userSpecifiedWidth,
                                                          .before = &GUILayoutSides::left,
                                                          .after = &GUILayoutSides::right,
                                                          .fixedSize = &GUIStyle::fixedWidth,
                                                          .stretches = &GUIStyle::stretchWidth};

const GUILayoutGroup::Axis GUILayoutGroup::kVertical = {.isVertical = true,
                                                        .min = &GUILayoutEntry::minHeight,
                                                        .max = &GUILayoutEntry::maxHeight,
                                                        .stretch = &GUILayoutEntry::stretchHeight,
                                                        .calc = &GUILayoutEntry::CalcHeight,
                                                        .place = &GUILayoutEntry::SetVertical,
                                                        .childMin = &GUILayoutGroup::childMinHeight,
                                                        .childMax = &GUILayoutGroup::childMaxHeight,
                                                        .stretchableCount = &GUILayoutGroup::stretchableCountY,
                                                        .userSpecified = &GUILayoutGroup::userSpecifiedHeight,
                                                        .before = &GUILayoutSides::top,
                                                        .after = &GUILayoutSides::bottom,
                                                        .fixedSize = &GUIStyle::fixedHeight,
                                                        .stretches = &GUIStyle::stretchHeight};

/// Spaces take room, but margins collapse across them.
static bool IsSpace(const GUILayoutEntry& entry) { return entry.style() == GUILayoutUtility::spaceStyle(); }

// Calls are matched to recorded entries by their order alone. The cursor moves on only when an
// entry is returned, and Enter rewinds it.
GUILayoutEntry& GUILayoutGroup::GetNext() {
    if (cursor < entries.size()) return *entries[cursor++];
    throw ArgumentException(Format("Control {0} of a group was asked for during {2}, but Layout recorded only {1}. "
                                   "OnGUI must make the same calls in both.",
                                   int32_t(cursor), int32_t(entries.size()), Event::current()->rawType()));
}

void GUILayoutGroup::ApplyStyleSettings(const Ref<GUIStyle>& style) {
    GUILayoutEntry::ApplyStyleSettings(style);
    // margin() reads this copy, because Calc may replace it with the outer margins of the
    // children.
    m_Margin = GUILayoutSides::Of(style->margin());
}

void GUILayoutGroup::ApplyOptions(GUILayoutOptions options) {
    GUILayoutEntry::ApplyOptions(options);
    for (const auto [type, value] : options) {
        using Type = GUILayoutOption::Type;
        // Width options set the flag of the height and vice versa: existing layouts rely on the resulting margins.
        userSpecifiedHeight |= type == Type::fixedWidth || type == Type::minWidth || type == Type::maxWidth;
        userSpecifiedWidth |= type == Type::fixedHeight || type == Type::minHeight || type == Type::maxHeight;
        if (type == Type::spacing) spacing = Mathf::Floor(value);
    }
}

// ---- Measuring

void GUILayoutGroup::CalcWidth() { Calc(kHorizontal); }
void GUILayoutGroup::CalcHeight() { Calc(kVertical); }

// Turns the children's sizes into the group's own range. Take two children of 50 to 100 with
// margins of 4, side by side in a styled group with a padding of 6: MeasureAlong gives 104 to 204
// and outer margins of 4, the edges are 6 + 6, and the group wants 116 to 216.
void GUILayoutGroup::Calc(const Axis& axis) {
    float &min = this->*axis.min, &max = this->*axis.max;
    const GUILayoutSides padding = GUILayoutSides::Of(m_Style->padding());
    if (entries.empty()) {
        // An empty group is as large as its padding, whatever the options asked for. Place returns
        // early for it, so the child sizes and counts may stay unset.
        min = max = float(padding.*axis.before + padding.*axis.after);
        return;
    }

    this->*axis.childMin = this->*axis.childMax = 0;
    this->*axis.stretchableCount = 0;
    for (const auto& child : entries) {
        (*child.*axis.calc)();
        this->*axis.stretchableCount += *child.*axis.stretch;
    }
    const OuterMargins outer = axis.isVertical == isVertical ? MeasureAlong(axis) : MeasureAcross(axis);

    float edges = 0;
    if (IsStyled() || this->*axis.userSpecified) {
        // Padding and outer margin overlap instead of adding up, so the larger one counts on each
        // side.
        edges = float(Mathf::Max(padding.*axis.before, outer.before) + Mathf::Max(padding.*axis.after, outer.after));
    } else {
        m_Margin.*axis.before = outer.before;
        m_Margin.*axis.after = outer.after;
    }

    int32_t& stretch = this->*axis.stretch;
    min = Mathf::Max(min, this->*axis.childMin + edges);
    // No maximum was set, so the children decide it, and their stretch factors make the group
    // stretch with them. MinWidth(100) counts as a maximum too, since setMin raises max from 0 to
    // 100. Calc should run once per recorded tree: a second run would find max filled in and set
    // stretch to 0.
    if (max == 0) {
        stretch += this->*axis.stretchableCount + int32_t((*m_Style.*axis.stretches)());
        max = this->*axis.childMax + edges;
    } else {
        stretch = 0;
    }
    max = Mathf::Max(max, min);
    // The fixed size of the style comes last, so it overrides both the options and the children.
    if (const float fixed = (*m_Style.*axis.fixedSize)(); fixed != 0) {
        min = max = fixed;
        stretch = 0;
    }
}

// Adds up the children in the direction of stacking. A space leaves lastMargin alone: with a
// margin of 4, a space of 10 and a margin of 6, two controls end up 16 apart, 10 for the space and
// 6 for the larger margin.
GUILayoutGroup::OuterMargins GUILayoutGroup::MeasureAlong(const Axis& axis) {
    float &childMin = this->*axis.childMin, &childMax = this->*axis.childMax;
    int32_t lastMargin = 0;
    bool isFirst = true;
    for (const auto& child : entries) {
        float gap = 0;
        if (!IsSpace(*child)) {
            const GUILayoutSides margin = child->margin();
            gap = spacing;
            if (!isFirst) gap += float(Mathf::Max(lastMargin, margin.*axis.before));
            isFirst = false;
            lastMargin = margin.*axis.after;
        }
        childMin += gap + *child.*axis.min;
        childMax += gap + *child.*axis.max;
    }
    // The children that are no spaces added spacing once each, which is once more than there are
    // gaps between them.
    childMin -= spacing;
    childMax -= spacing;
    return {entries.front()->margin().*axis.before, lastMargin};
}

// Finds the room for the child that needs most. Take one child 50 wide with margins of 4 and 4,
// and one 80 wide with margins of 10 and 2: the second needs 92, the smallest margins are 4 and 2,
// and without them childMin is 86.
GUILayoutGroup::OuterMargins GUILayoutGroup::MeasureAcross(const Axis& axis) {
    float &childMin = this->*axis.childMin, &childMax = this->*axis.childMax;
    // Margins count for widths, but not for heights.
    auto counted = [&](int32_t before, int32_t after) { return axis.isVertical ? 0 : float(before + after); };
    OuterMargins smallest;
    bool isFirst = true;
    for (const auto& child : entries) {
        if (IsSpace(*child)) continue;
        const int32_t before = child->margin().*axis.before, after = child->margin().*axis.after;
        // The first counted child sets the start, because Min would never get above the initial 0.
        if (isFirst) smallest = {before, after};
        isFirst = false;
        smallest = {Mathf::Min(smallest.before, before), Mathf::Min(smallest.after, after)};
        childMin = Mathf::Max(childMin, *child.*axis.min + counted(before, after));
        childMax = Mathf::Max(childMax, *child.*axis.max + counted(before, after));
    }
    childMin -= counted(smallest.before, smallest.after);
    childMax -= counted(smallest.before, smallest.after);
    return smallest;
}

// ---- Placing

void GUILayoutGroup::SetHorizontal(float x, float width) {
    GUILayoutEntry::SetHorizontal(x, width);
    Place(kHorizontal, x, width);
}

void GUILayoutGroup::SetVertical(float y, float height) {
    GUILayoutEntry::SetVertical(y, height);
    Place(kVertical, y, height);
}

void GUILayoutGroup::Place(const Axis& axis, float position, float size) {
    if (entries.empty()) return;
    // Only the children count from 0; rect already holds the group's own position.
    if (resetCoords) position = 0;
    if (axis.isVertical == isVertical)
        PlaceAlong(axis, position, size);
    else
        PlaceAcross(axis, position, size);
}

// Shares the size among the children. In the example at Calc, a group 166 wide has 154 left inside
// the padding, halfway from 104 to 204, so growth is 0.5 and both children get 75. At 266 wide, 50
// remain beyond the maximums and are divided by stretch factor.
void GUILayoutGroup::PlaceAlong(const Axis& axis, float position, float size) {
    if (IsStyled()) {
        const GUILayoutSides padding = GUILayoutSides::Of(m_Style->padding());
        const int32_t before = Mathf::Max(padding.*axis.before, entries.front()->margin().*axis.before);
        const int32_t after = Mathf::Max(padding.*axis.after, entries.back()->margin().*axis.after);
        position += float(before);
        size -= float(before + after);
    }
    size -= spacing * float(entries.size() - 1);

    const float childMin = this->*axis.childMin, childMax = this->*axis.childMax;
    const int32_t stretchableCount = this->*axis.stretchableCount;
    // With equal sums there is no range to share, and the division would be by zero.
    const float growth = childMin == childMax ? 0 : Mathf::Clamp01((size - childMin) / (childMax - childMin));
    const float perStretch = size > childMax && stretchableCount >= 1 ? (size - childMax) / float(stretchableCount) : 0;

    int32_t lastMargin = 0;
    bool isFirst = true;
    for (const auto& child : entries) {
        if (!IsSpace(*child)) {
            const GUILayoutSides margin = child->margin();
            const int32_t before = isFirst ? 0 : margin.*axis.before;
            position += float(Mathf::Max(lastMargin, before));
            isFirst = false;
            lastMargin = margin.*axis.after;
        }
        const float length =
            Mathf::Lerp(*child.*axis.min, *child.*axis.max, growth) + perStretch * float(*child.*axis.stretch);
        (*child.*axis.place)(Mathf::Round(position), Mathf::Round(length));
        position += length + spacing; // unrounded, so that the errors don't add up
    }
}

// Gives each child the whole size less its margins. In the example at MeasureAcross, a group
// without a style that got 86 from position 4 goes back to 92 from position 0, so the wider child
// starts at 10 and gets its 80.
void GUILayoutGroup::PlaceAcross(const Axis& axis, float position, float size) {
    const bool isStyled = IsStyled();
    const GUILayoutSides padding = GUILayoutSides::Of(m_Style->padding());
    if (!isStyled) { // the parent has already left room for the children's margins
        position -= float(m_Margin.*axis.before);
        size += float(m_Margin.*axis.before + m_Margin.*axis.after);
    }
    for (const auto& child : entries) {
        const GUILayoutSides margin = child->margin();
        auto edge = [&](int32_t GUILayoutSides::*side) {
            return float(isStyled ? Mathf::Max(margin.*side, padding.*side) : margin.*side);
        };
        float length = size - edge(axis.after) - edge(axis.before);
        // A child without a stretch factor stays within its range; one with a factor fills the
        // group, even past its maximum.
        if (*child.*axis.stretch == 0) length = Mathf::Clamp(length, *child.*axis.min, *child.*axis.max);
        (*child.*axis.place)(position + edge(axis.before), length);
    }
}

// Nested groups print themselves with a deeper indent. The parent adds the line break after each
// child, so the closing brace has none.
String GUILayoutGroup::ToString(int32_t indent) const {
    constexpr int32_t kIndentOfChildren = 4;
    String text = GUILayoutEntry::ToString(indent) + Format("; children need a height of {0} {{\n", childMinHeight);
    for (const auto& child : entries) text += child->ToString(indent + kIndentOfChildren) + "\n";
    return text + String(u' ', indent) + "}";
}

} // namespace UlmarEngine
