#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"

DeviceStateGLES* gDeviceStateGLES;
