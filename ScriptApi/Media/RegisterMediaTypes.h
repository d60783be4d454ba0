#pragma once

namespace UlmarEngine {
void RegisterMediaTypes(); ///< makes this folder's classes known by name
} // namespace UlmarEngine
