#pragma once
void RegisterWebContainers(); // downloads end with the engine
