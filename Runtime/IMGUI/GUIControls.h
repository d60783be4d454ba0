#pragma once
#include "Runtime/Math/Geometry/Rect.h"

class GUIState;
struct GUIContentRecord;
struct GUIStyle;

// The two controls that games use most, without the round trips of a script control.

/// True when it is released under the pointer, or gets a space while it has the keyboard.
bool DoButton(GUIState& state, const Rectf& position, const GUIContentRecord& content, const GUIStyle& style);
void DoLabel(GUIState& state, const Rectf& position, const GUIContentRecord& content, const GUIStyle& style);
