#pragma once
#include "Runtime/Player/Player.h"

void StorePauseState(PauseState state); // changes the state without telling scripts or the sound
