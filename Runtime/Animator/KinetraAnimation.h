#pragma once

// The IAnimation through which skinned meshes reach an animator's skeleton.
void RegisterKinetraAnimation();
void UnregisterKinetraAnimation();
