#pragma once

/// Gives scripts terrains and their colliders.
void BindTerrain();
