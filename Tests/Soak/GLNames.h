#pragma once
#include <map>
#include <string>

// Keeps track of the OpenGL objects that the engine and the shell hold. Deleting a name that is not held fails the
// test: after a lost context it could be somebody else's.

void WatchGLNames(); // before the device is made; until the process ends

std::map<std::string, long> CountGLNames(); // by kind

/// Takes all objects from under the device, as a lost context does, and lets it recover. The shell keeps its surface:
/// it never reports a loss by itself.
void LoseGLContext();
