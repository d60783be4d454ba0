#pragma once
#include "Runtime/Core/Report.h"

namespace Solver2D {

/// printf-style, to the console, with nothing added.
inline constexpr auto& Log = PrintToConsole;

} // namespace Solver2D
