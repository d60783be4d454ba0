#pragma once

/// Ends the state that benchmarks share. `main` calls it, as exit handlers are too late: thread-local variables are
/// gone.
inline void (*gEndSharedState)() = nullptr;
