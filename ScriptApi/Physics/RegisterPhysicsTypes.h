#pragma once

namespace UlmarEngine {
void RegisterPhysicsTypes(); ///< makes this folder's classes known by name
} // namespace UlmarEngine
