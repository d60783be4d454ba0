#pragma once
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Player/PlayerAreas.h"
#include <string>

// The engine from its start to its end, which can both happen many times in one process. The application's shell goes
// through EngineInterface.h.

void PlayerStartup(); // before anything else
/// Everything that needs no graphics: the game's early settings are there afterwards. False, and printed why, when the
/// data folder has no game that can be read.
bool PlayerInitEngineNoGraphics(const std::string& dataFolder, const std::string& bundlePath);
bool PlayerInitEngineGraphics(); // once there is a graphics device
void PlayerLoadFirstLevel(int index = 0);

enum class PauseState : int { Running, Pausing, Paused };
void SetPlayerPause(PauseState state);
PauseState GetPlayerPause();
void SetPlayerFocus(bool focused);

/// Tells scripts that the game ends; one of them may prevent it, unless it is forced. False then.
bool PlayerQuit(bool force);
bool PlayerCleanup(bool cleanUpEngine, bool force); // quits first; false when that was prevented
void PlayerFinalTeardown();
