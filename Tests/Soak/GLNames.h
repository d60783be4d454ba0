#pragma once
#include <map>
#include <string>

// Keeps track of the OpenGL objects that the engine and the shell hold. Deleting a name that is not held fails the
// test: after a lost context it could be another object's.

void WatchGLNames(); // call before the device is made; lasts until the process ends

std::map<std::string, long> CountGLNames(); // by kind

/// Deletes the device's OpenGL objects, as a lost context does, and has the device recover. The shell's surfaces stay,
/// as it never reports a loss by itself.
void LoseGLContext();
