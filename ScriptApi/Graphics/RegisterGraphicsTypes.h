#pragma once

namespace UlmarEngine {
void RegisterGraphicsTypes(); ///< makes this folder's classes known by name
} // namespace UlmarEngine
