#pragma once
#include "ScriptApi/IMGUI/GUIStyle.h"

namespace UlmarEngine {

/// A drag of a slider's thumb, kept between events.
class SliderState : public ScriptObject {
public:
    static void Describe(Description<SliderState>& type) { type.Class<ScriptObject>("UlmarEngine.SliderState"); }
    float dragStartPos = 0; ///< pointer position in pixels along the slider
    float dragStartValue = 0;
    bool isDragging = false;
};

/// Runs the current event through one slider: a trough with a thumb. It is made for one call.
class SliderHandler {
public:
    float Handle() const; ///< returns the new value

    Rect position;
    float currentValue;
    /// Extent of the thumb in value units. 0 makes a plain slider, whose thumb jumps to the pointer instead of paging.
    float size;
    float start, end; ///< the values at the left or top, and at the other end
    const Ref<GUIStyle>& slider;
    const Ref<GUIStyle>& thumb;
    bool horiz;
    int32_t id;

private:
    float OnMouseDown() const;
    float OnMouseDrag() const;
    float OnMouseUp() const;
    float OnRepaint() const;
    void StartDraggingWithValue(float value) const;
    Ref<SliderState> GetState() const;

    // Values
    bool IsEmptySlider() const { return start == end; }
    bool SupportsPageMovements() const { return size != 0; }
    float MinValue() const { return Mathf::Min(start, end); }
    float MaxValue() const { return Mathf::Max(start, end) - size; }
    float Clamp(float value) const { return Mathf::Clamp(value, MinValue(), MaxValue()); }
    float ClampedCurrentValue() const { return Clamp(currentValue); }
    float ValueForCurrentMousePosition() const;
    float PageMovementValue() const;

    // Pixels along the slider
    float ValuesPerPixel() const; ///< despite its name, pixels per value; negative when reversed, 0 without room
    float ThumbSize() const;
    Rect ThumbRect() const;
    Rect ThumbSelectionRect() const;
    float MousePosition() const;
    float PageUpMovementBound() const;
    int32_t CurrentScrollTroughSide() const;
};

} // namespace UlmarEngine
