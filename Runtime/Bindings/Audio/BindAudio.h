#pragma once

/// Audio sources for scripts, and OnAudioFilterRead.
void BindAudio();
