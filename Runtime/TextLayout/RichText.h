#pragma once
#include "Runtime/Fonts/TextFormat.h"
#include <string_view>

/// Finds the markup in a text, in its order. Names of tags and colours may have any case:
///     <b> <i> <color=red> <color=#ff000080> <size=20> <material=1>, each with its closing tag
///     <quad material=1 size=20 x=0 y=0 width=0.5 height=0.5>, which closes by a second change without a length
/// Tags that aren't properly nested void all markup: the result is false and there are no changes, so the text is shown
/// as it stands. No change reaches beyond the text. Numbers are unchecked, and 0 where they are malformed.
bool ParseTextFormat(std::u16string_view text, TempVector<TextFormatChange>& changes);
