#pragma once

namespace UlmarEngine {
void RegisterObjectTypes(); ///< makes this folder's classes known by name
} // namespace UlmarEngine
