#pragma once

/// Gives scripts fonts and their characters' metrics.
void BindFonts();
