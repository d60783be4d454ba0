#pragma once
#include "Toolkit/Text/UIFont.h"

/// A toolkit font whose numbers are easy to work out, on a white atlas of 128 x 128 pixels. Needs a ToolkitWorld.
/// Its size is 20. It has the printable ASCII characters but '~', and U+4E00; each is a block of 8 x 16 pixels at (1,
/// 2) and advances by 10, a full stop by 4. 'V' moves 2 closer after 'A'. ":)" is a symbol of 16 x 16 that advances
/// by 20.
Script::Ref<UlmarEngine::Brix::UIFont> MakeBlockFont();

/// Resets the text engine's settings, with markup and symbols on, and sets its font and width.
void LoadTextEngine(const Script::Ref<UlmarEngine::Brix::UIFont>& font, int width);
