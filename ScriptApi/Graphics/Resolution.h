/*
 * Holds a size and a refresh rate, and describes them as a struct whose field names, such as
 * "m_Width", differ from the members' own.
 */
#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

struct Resolution {
    int32_t width = 0, height = 0; ///< in pixels
    int32_t refreshRate = 0;       ///< in hertz

    static void Describe(Description<Resolution>& type) {
        type.Struct("UlmarEngine.Resolution");
        type.Field("m_Width", &Resolution::width);
        type.Field("m_Height", &Resolution::height);
        type.Field("m_RefreshRate", &Resolution::refreshRate);
    }
};

} // namespace UlmarEngine
