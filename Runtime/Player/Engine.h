#pragma once

// The engine's core, on which the player is built. It can start again after CleanupEngine.
void InitializeEngine();
void InitializeEngineGraphics();
void CleanupEngine(); // also after a start that failed half-way
