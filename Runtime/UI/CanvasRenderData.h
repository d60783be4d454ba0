#pragma once
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/UI/CanvasRenderElement.h"

namespace UI {

class CanvasRenderer;

/// What a canvas and its renderers share. The canvas lists them; each keeps its own elements up to date.
struct CanvasRenderData {
    Vector<CanvasRenderElement, MemLabel::DynamicArray> elements; // in hierarchy order
    /// Whose each element is. Null for a placeholder, and for a renderer that has left since the list was made.
    Vector<CanvasRenderer*, MemLabel::DynamicArray> renderers;
    MemberList<CanvasRenderer> dirtyRenderers; // those with changes that their elements lack
    bool needsRebuildList = true;              // until then the elements may point at what is gone
    bool needsRebatch = true;
};

} // namespace UI
