#pragma once

/// Terrains and their colliders, for scripts.
void BindTerrain();
