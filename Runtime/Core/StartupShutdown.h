#pragma once

/// For process-wide objects of a module, such as pools and tables: they are made when the engine starts, once its
/// memory is ready, and destroyed when it ends. Both can happen many times in one process. Lower orders start first and
/// end last; modules of equal order must not depend on each other. Either callback may be null, and registering a pair
/// again changes nothing.
using ModuleCallback = void (*)();
void RegisterStartupShutdownCallbacks(ModuleCallback startup, ModuleCallback shutdown, int order = 0);

void RunStartupCallbacks();
void RunShutdownCallbacks();
