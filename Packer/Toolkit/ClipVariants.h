#pragma once
#include "Packer/FieldValue.h"

// The widget toolkit clips with variants of a shader, which a draw call finds by name. They are derived from the source
// of any shader whose programs include "Widget.glsl" and multiply by its Unclipped().

/// The sources of the variants: for one to four nested rectangles, for a texture mask, and the legacy one. None for a
/// shader that doesn't include the file.
std::vector<std::string> MakeClipVariants(std::string_view source);

/// A game's own shader for widgets, with its variants.
PackedObject PackWidgetShader(std::string_view source);
