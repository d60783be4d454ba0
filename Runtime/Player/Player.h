#pragma once
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Player/PlayerAreas.h"
#include <string>

// The player's life from start to end, which may repeat in one process. The application's shell uses EngineInterface.h
// instead.

void PlayerStartup(); // call before anything else
/// Starts everything that needs no graphics, and loads the game's early settings. Prints the reason and returns false
/// if the data folder has no readable game.
bool PlayerInitEngineNoGraphics(const std::string& dataFolder, const std::string& bundlePath);
bool PlayerInitEngineGraphics(); // call once there is a graphics device
void PlayerLoadFirstLevel(int index = 0);

enum class PauseState : int { Running, Pausing, Paused };
void SetPlayerPause(PauseState state);
PauseState GetPlayerPause();
void SetPlayerFocus(bool focused);

/// Tells scripts that the game ends. Unless it is forced, a script may prevent that: it then returns false.
bool PlayerQuit(bool force);
bool PlayerCleanup(bool cleanUpEngine, bool force); // calls PlayerQuit first; false if a script prevented that
void PlayerFinalTeardown();
