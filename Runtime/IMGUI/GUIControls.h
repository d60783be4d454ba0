#pragma once
#include "Runtime/Math/Geometry/Rect.h"

class GUIState;
struct GUIContentRecord;
struct GUIStyle;

// The two controls that games use most, implemented natively for speed.

/// Returns true if the button was clicked, or the space key was pressed while it had the keyboard focus.
bool DoButton(GUIState& state, const Rectf& position, const GUIContentRecord& content, const GUIStyle& style);
void DoLabel(GUIState& state, const Rectf& position, const GUIContentRecord& content, const GUIStyle& style);
