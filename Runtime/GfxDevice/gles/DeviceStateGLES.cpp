/*
 * Holds the one pointer through which drawing code reaches the running device's state.
 */
#include "Runtime/GfxDevice/gles/DeviceStateGLES.h"

DeviceStateGLES* gDeviceStateGLES;
