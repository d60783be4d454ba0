#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// A camera of the device, as the engine lists it.
class WebCamDevice {
public:
    static void Describe(Description<WebCamDevice>& type) {
        type.Struct("UlmarEngine.WebCamDevice");
        type.Field("m_Name", &WebCamDevice::m_Name);
        type.Field("m_Flags", &WebCamDevice::m_Flags);
    }
    enum Flags { FrontFacing = 1 };
    WebCamDevice() = default;
    WebCamDevice(const String& name, int32_t flags) : m_Name(name), m_Flags(flags) {}

    const String& name() const { return m_Name; }
    bool isFrontFacing() const { return m_Flags & FrontFacing; } ///< the camera faces the user

private:
    String m_Name;
    int32_t m_Flags = 0;
};

} // namespace UlmarEngine
