#pragma once

/// Clips, sources, listeners, filters and reverb zones. It needs the areas of scripting and of the settings.
void RegisterAudio();
