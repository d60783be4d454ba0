#pragma once

/// Fonts, for scripts.
void BindFonts();
