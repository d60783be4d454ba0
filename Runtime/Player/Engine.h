#pragma once

// The engine's core, from which the player is made. Each step happens once between start and end.
void InitializeEngine();
void InitializeEngineGraphics();
void CleanupEngine(); // however far the start came
