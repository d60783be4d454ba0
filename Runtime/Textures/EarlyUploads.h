#pragma once

/// After a lost context. Textures of a level that is still loading go to the device before they are registered, so no
/// walk over all textures finds them: they upload again when they wake.
void MarkEarlyUploadsLost();
