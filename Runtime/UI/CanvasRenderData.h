#pragma once
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/UI/CanvasRenderElement.h"

namespace UI {

class CanvasRenderer;

/// What a canvas and its renderers share. The canvas lists them; each keeps its own elements up to date.
struct CanvasRenderData {
    Vector<CanvasRenderElement, MemLabel::DynamicArray> elements; // in hierarchy order
    /// The renderer of each element. Null for a placeholder, and for a renderer that has left since the last rebuild.
    Vector<CanvasRenderer*, MemLabel::DynamicArray> renderers;
    MemberList<CanvasRenderer> dirtyRenderers; // their changes aren't in `elements` yet
    bool needsRebuildList = true;              // while set, elements may hold dangling pointers
    bool needsRebatch = true;
};

} // namespace UI
