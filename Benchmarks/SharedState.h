#pragma once

/// What the benchmarks share and must end while `main` still runs: in exit handlers, thread-local variables are gone.
inline void (*gEndSharedState)() = nullptr;
