#pragma once

// The engine's core, on which the player is built. CleanupEngine must come between two starts.
void InitializeEngine();
void InitializeEngineGraphics();
void CleanupEngine(); // also after a start that failed half-way
