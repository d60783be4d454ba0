#pragma once
#include <cstdint>

namespace UlmarEngine {

/// What Debug tells the engine about a message.
enum class LogLevel : int32_t { Log, Warning, Error };

} // namespace UlmarEngine
