#pragma once
#include "Runtime/Player/Player.h"

void StorePauseState(PauseState state); // and tells no one
