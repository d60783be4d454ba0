#pragma once
#include "Runtime/Modules/IAudio.h"

/// The engine's implementation of IAudio, which has no state.
IAudio& GetAudioModule();
