#pragma once

/// Styles and their offsets, as values in the stored fields of scripts.
void BindIMGUI();
