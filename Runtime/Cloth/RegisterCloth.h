#pragma once

/// Interactive and skinned cloth, and the cloth renderer. After RegisterPhysics and RegisterMeshRenderers.
void RegisterCloth();
