#pragma once

namespace UlmarEngine {
void RegisterServiceTypes(); ///< makes this folder's classes known by name
} // namespace UlmarEngine
