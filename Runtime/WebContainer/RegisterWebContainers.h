#pragma once
void RegisterWebContainers(); // so that downloads end with the engine
