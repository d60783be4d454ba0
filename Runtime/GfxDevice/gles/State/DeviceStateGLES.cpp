#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"

DeviceStateGLES* gDeviceStateGLES;

const Matrix4x4f& DeviceStateGLES::UpdateWorldView(const Matrix4x4f& viewMatrix) {
    if (!isWorldViewCurrent) worldViewMatrix = viewMatrix * worldMatrix;
    isWorldViewCurrent = true;
    return worldViewMatrix;
}
