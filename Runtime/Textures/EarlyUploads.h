#pragma once

/// Call it after the graphics context was lost. Textures of a level that is still loading are uploaded before they are
/// registered, so no walk over all textures finds them: this has them uploaded again when they wake.
void MarkEarlyUploadsLost();
