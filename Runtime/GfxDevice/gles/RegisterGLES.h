#pragma once
void RegisterGLES(); // the devices for OpenGL ES, their programs, and the surfaces that displays get
