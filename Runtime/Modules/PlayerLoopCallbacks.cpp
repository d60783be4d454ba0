#include "Runtime/Modules/PlayerLoopCallbacks.h"

constinit PlayerLoopCallbacks gPlayerLoopCallbacks;
constinit uint32_t gPlayerFrameCounter = 0;
