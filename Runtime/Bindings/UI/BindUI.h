#pragma once
/// The natives of rect transforms and canvases, and the script side of the canvas UI.
void BindUI();
