#pragma once

/// Gives scripts rect transforms, canvases and the widgets of the canvas UI.
void BindUI();
