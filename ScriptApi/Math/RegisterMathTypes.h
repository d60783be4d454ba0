#pragma once

namespace UlmarEngine {
void RegisterMathTypes(); ///< makes this folder's types known by name
} // namespace UlmarEngine
