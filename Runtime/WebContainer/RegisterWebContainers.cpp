#include "Runtime/WebContainer/RegisterWebContainers.h"
#include "Runtime/Core/StartupShutdown.h"
#include "Runtime/WebContainer/WebContainerLoader.h"

void RegisterWebContainers() { RegisterStartupShutdownCallbacks(nullptr, AbortAllLoaders); }
