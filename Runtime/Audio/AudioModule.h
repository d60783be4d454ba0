#pragma once
#include "Runtime/Modules/IAudio.h"

/// The one IAudio, which has no state.
IAudio& GetAudioModule();
