#pragma once

/// Gives scripts audio sources, clips and OnAudioFilterRead.
void BindAudio();
