// The GUI's sliders, scroll bars and scroll views.
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/IMGUI/SliderHandler.h"
#include "ScriptApi/Services/SystemClock.h"

namespace UlmarEngine {

// A wheel delta of 3 therefore moves the contents by 60 pixels.
static constexpr float kPixelsPerWheelStep = 20;

/// The thumb and buttons of a scroll bar are looked up by its name, which allocates. The skin's own bars need no
/// lookup, unless custom styles hide their parts.
static bool HasBuiltinParts(const Ref<GUIStyle>& bar, const Ref<GUIStyle>& builtinBar) {
    // The comparison is by identity: a copy of the built-in bar takes the lookup by name.
    if (bar != builtinBar) return false;
    // A single custom style that isn't null is enough to require the lookup, because it may bear
    // the name of one of the bar's parts.
    for (const Ref<GUIStyle>& custom : GUI::skin()->customStyles())
        if (custom) return false;
    return true;
}

// For a bar named "log" and the suffix "Thumb" this finds "logThumb". If the skin lacks it,
// GetStyle gives the error style and not null, so callers can read its sizes.
static Ref<GUIStyle> GetPartOf(const Ref<GUIStyle>& bar, const char* suffix) {
    return GUI::skin()->GetStyle(bar->name() + suffix);
}

float GUI::Slider(const Rect& position, float value, float size, float start, float end, const Ref<GUIStyle>& slider,
                  const Ref<GUIStyle>& thumb, bool horiz, int32_t id) {
    GUIUtility::CheckOnGUI();
    return SliderHandler{position, value, size, start, end, slider, thumb, horiz, id}.Handle();
}

float GUI::HorizontalScrollbar(const Rect& position, float value, float size, float leftValue, float rightValue,
                               const Ref<GUIStyle>& style) {
    if (const Ref<GUISkin> own = skin(); HasBuiltinParts(style, own->horizontalScrollbar()))
        return Scroller(position, value, size, leftValue, rightValue, style, own->horizontalScrollbarThumb(),
                        own->horizontalScrollbarLeftButton(), own->horizontalScrollbarRightButton(), true);
    return Scroller(position, value, size, leftValue, rightValue, style, GetPartOf(style, "Thumb"),
                    GetPartOf(style, "LeftButton"), GetPartOf(style, "RightButton"), true);
}

float GUI::VerticalScrollbar(const Rect& position, float value, float size, float topValue, float bottomValue,
                             const Ref<GUIStyle>& style) {
    if (const Ref<GUISkin> own = skin(); HasBuiltinParts(style, own->verticalScrollbar()))
        return Scroller(position, value, size, topValue, bottomValue, style, own->verticalScrollbarThumb(),
                        own->verticalScrollbarUpButton(), own->verticalScrollbarDownButton(), false);
    return Scroller(position, value, size, topValue, bottomValue, style, GetPartOf(style, "Thumb"),
                    GetPartOf(style, "UpButton"), GetPartOf(style, "DownButton"), false);
}

// Handles the slider between the two arrows first, then the arrows, and clamps the result. The
// order in which it takes IDs (slider, first arrow, last arrow) must match SkipScrollbarIDs.
float GUI::Scroller(const Rect& position, float value, float size, float leftValue, float rightValue,
                    const Ref<GUIStyle>& slider, const Ref<GUIStyle>& thumb, const Ref<GUIStyle>& leftButton,
                    const Ref<GUIStyle>& rightButton, bool horiz) {
    GUIUtility::CheckOnGUI();
    const int32_t id = GUIUtility::GetControlID(sliderHash, FocusType::Passive, position);
    // With a range of 0 to 100, a size of 150 becomes 100, so the clamp at the end gets 0 to 0 and
    // not an upper limit below the lower one.
    size = Mathf::Min(size, Mathf::Abs(rightValue - leftValue)); // contents that fit stay where they are

    // The arrows' fixed sizes divide the bar. With a length of 200 and arrows of 15, the sections
    // are 0 to 15, 15 to 185 and 185 to 200.
    const float first = horiz ? leftButton->fixedWidth() : leftButton->fixedHeight();
    const float last = horiz ? rightButton->fixedWidth() : rightButton->fixedHeight();
    const float length = horiz ? position.width : position.height;
    auto section = [&](float from, float extent) {
        return horiz ? Rect{position.x + from, position.y, extent, position.height}
                     : Rect{position.x, position.y + from, position.width, extent};
    };
    value = Slider(section(first, length - first - last), value, size, leftValue, rightValue, slider, thumb, horiz, id);

    // This is read before the arrows run, since an arrow that takes the release turns the event
    // into Used. A release that the slider has taken is Used already and doesn't count.
    const bool wasMouseUp = Event::current()->type() == EventType::MouseUp;
    const bool ascends = leftValue < rightValue;
    // The sign makes the first arrow move towards leftValue in both directions. From 100 down to 0
    // the step is -10, so subtracting it raises the value towards 100.
    const float step = ascends ? scrollStepSize : -scrollStepSize;
    if (ScrollerRepeatButton(id, section(0, first), leftButton)) value -= step;
    if (ScrollerRepeatButton(id, section(length - last, last), rightButton)) value += step;
    // Forgetting the bar here makes the next press on an arrow count as a first one, which scrolls
    // at once.
    if (wasMouseUp && Event::current()->type() == EventType::Used) scrollControlID = 0;

    // The value marks the lower edge of the thumb, so its size comes off the upper limit: a range
    // of 0 to 100 with a size of 30 allows 0 to 70, whichever end comes first.
    return ascends ? Mathf::Clamp(value, leftValue, rightValue - size)
                   : Mathf::Clamp(value, rightValue, leftValue - size);
}

// Thins out the answers of DoRepeatButton, which is true in every Repaint while held. An arrow
// held from time 0 steps at 0, then at about 0.25 and 0.28 seconds, as far as Repaints come that
// often.
bool GUI::ScrollerRepeatButton(int32_t scrollerID, const Rect& position, const Ref<GUIStyle>& style) {
    if (!DoRepeatButton(position, GUIContent::none(), style, FocusType::Passive)) return false;
    // The exchange records this bar as the held one and tells whether it was so before. Both
    // arrows of a bar pass the same ID.
    const bool isFirst = std::exchange(scrollControlID, scrollerID) != scrollerID;
    const DateTime now = SystemClock::now();
    if (!isFirst && now < nextScrollStepTime) return false;
    nextScrollStepTime = now.AddSeconds(isFirst ? kScrollRepeatDelay : kScrollRepeatInterval);
    return true;
}

/// Takes the IDs of a bar that isn't shown, so that those of later controls don't depend on it.
void GUI::SkipScrollbarIDs() {
    // These are the hints of the slider and the two arrows, in the order in which Scroller takes
    // them.
    for (ControlHint hint : {sliderHash, repeatButtonHash, repeatButtonHash})
        GUIUtility::GetControlID(hint, FocusType::Passive);
}

namespace {
struct ShownScrollbars {
    bool horizontal, vertical;
};
} // namespace

/// Each bar takes room from the view, which may make the other one necessary.
static ShownScrollbars ChooseScrollbars(const Vector2& contents, const Vector2& view, const Vector2& roomOfBars,
                                        ShownScrollbars always) {
    // With a view of 200 by 200 and bars of 16, contents of 300 by 190 need both bars: the
    // horizontal one leaves a height of 184, which is less than 190.
    const bool horizontal = always.horizontal || contents.x > view.x;
    const bool vertical = always.vertical || contents.y > view.y - (horizontal ? roomOfBars.y : 0);
    // The width is tested again now that the vertical bar is known. Contents of 195 by 300 fit the
    // width of 200 at first, but not the 184 that remain.
    return {horizontal || (vertical && contents.x > view.x - roomOfBars.x), vertical};
}

Vector2 GUI::BeginScrollView(const Rect& position, Vector2 scrollPosition, const Rect& viewRect,
                             bool alwaysShowHorizontal, bool alwaysShowVertical,
                             const Ref<GUIStyle>& horizontalScrollbar, const Ref<GUIStyle>& verticalScrollbar,
                             const Ref<GUIStyle>& background) {
    GUIUtility::CheckOnGUI();
    // The state is found by control ID and so outlasts this call, which lets EndScrollView leave a
    // position for a later event.
    const Ref<ScrollViewState> state =
        GUIUtility::GetStateObject<ScrollViewState>(GUIUtility::GetControlID(scrollviewHash, FocusType::Passive));
    // A position set by the wheel replaces the caller's once. The caller then gets it as the
    // return value and has to pass it on.
    if (std::exchange(state->apply, false)) scrollPosition = state->scrollPosition;
    state->position = position;
    state->scrollPosition = scrollPosition;
    state->viewRect = viewRect;
    state->visibleRect = {viewRect.x, viewRect.y, position.width, position.height};
    // EndScrollView takes the last entry, so nested views must end in the reverse order of their
    // beginning.
    s_ScrollViewStates.Add(state);

    Rect clip = position;
    const EventType type = Event::current()->type();
    // Layout neither draws nor measures the bars, but takes the IDs of both, three for each.
    if (type == EventType::Layout) {
        SkipScrollbarIDs();
        SkipScrollbarIDs();
    } else if (type != EventType::Used) {
        const float barHeight = horizontalScrollbar->fixedHeight(), barWidth = verticalScrollbar->fixedWidth();
        const float gapAbove = float(horizontalScrollbar->margin()->top());
        const float gapLeft = float(verticalScrollbar->margin()->left());

        // In the room of the bars, x is what the vertical bar takes from the width, and y what the
        // horizontal one takes from the height.
        const auto [showsHorizontal, showsVertical] =
            ChooseScrollbars(viewRect.size(), position.size(), {barWidth + gapLeft, barHeight + gapAbove},
                             {alwaysShowHorizontal, alwaysShowVertical});
        // The clip must shrink before the bars are placed, because their rectangles derive from
        // it. With a width of 200, a bar of 15 and a gap of 1, the clip is 184 wide and the bar
        // spans 185 to 200.
        if (showsVertical) {
            state->visibleRect.width = position.width - barWidth + gapLeft;
            clip.width -= barWidth + gapLeft;
        }
        if (showsHorizontal) {
            state->visibleRect.height = position.height - barHeight + gapAbove;
            clip.height -= barHeight + gapAbove;
        }

        if (type == EventType::Repaint && background != GUIStyle::none())
            background->Draw(position, position.Contains(Event::current()->mousePosition()), false,
                             showsHorizontal && showsVertical, false);

        // A view whose bar has no style scrolls all the same.
        auto scrollWithoutBar = [](float offset, const Ref<GUIStyle>& bar, float excess) {
            // The IDs are taken here as well. A bar that has a style but isn't needed resets the
            // offset to 0. One without a style keeps it within the excess: contents of 500 in a
            // view of 200 allow 0 to 300.
            SkipScrollbarIDs();
            return bar == GUIStyle::none() ? Mathf::Clamp(offset, 0, Mathf::Max(excess, 0.f)) : 0;
        };
        if (showsHorizontal && horizontalScrollbar != GUIStyle::none())
            scrollPosition.x =
                HorizontalScrollbar({position.x, position.yMax() - barHeight, clip.width, barHeight}, scrollPosition.x,
                                    clip.width, 0, viewRect.width, horizontalScrollbar);
        else
            scrollPosition.x = scrollWithoutBar(scrollPosition.x, horizontalScrollbar, viewRect.width - position.width);
        if (showsVertical && verticalScrollbar != GUIStyle::none())
            scrollPosition.y = VerticalScrollbar({clip.xMax() + gapLeft, clip.y, barWidth, clip.height},
                                                 scrollPosition.y, clip.height, 0, viewRect.height, verticalScrollbar);
        else
            scrollPosition.y = scrollWithoutBar(scrollPosition.y, verticalScrollbar, viewRect.height - position.height);
    }

    // Rounding keeps the contents on whole pixels, while the returned position keeps its fraction.
    // A scroll of 30.4 with a viewRect that starts at 10 gives -40.
    const Vector2 offset(Mathf::Round(-scrollPosition.x - viewRect.x), Mathf::Round(-scrollPosition.y - viewRect.y));
    GUIClip::Push(clip, offset, {}, false);
    return scrollPosition;
}

void GUI::EndScrollView(bool handleScrollWheel) {
    if (s_ScrollViewStates.empty()) throw InvalidOperationException("EndScrollView has no BeginScrollView before it.");
    const Ref<ScrollViewState> state = s_ScrollViewStates.back();
    GUIUtility::CheckOnGUI();
    // The clip goes before the mouse position is read, so that the position is in the same
    // coordinates as state->position.
    GUIClip::Pop();
    s_ScrollViewStates.pop_back();

    Event& event = *Event::current();
    // Inner views end first. One that has used the wheel event leaves it as Used, so the views
    // around it stay still.
    if (!handleScrollWheel || event.type() != EventType::ScrollWheel) return;
    if (!state->position.Contains(event.mousePosition())) return;
    const Vector2 wanted = state->scrollPosition + event.delta() * kPixelsPerWheelStep;
    const Vector2 range = state->viewRect.size() - state->visibleRect.size();
    state->scrollPosition = {Mathf::Clamp(wanted.x, 0, range.x), Mathf::Clamp(wanted.y, 0, range.y)};
    // The new position can't be returned from here, so the flag tells the next BeginScrollView to
    // take it from the state.
    state->apply = true;
    event.Use();
}

} // namespace UlmarEngine
