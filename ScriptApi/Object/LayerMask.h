#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// A set of layers: bit n is layer n.
struct LayerMask {
    int32_t value = 0;

    LayerMask(int32_t mask = 0) : value(mask) {}
    operator int32_t() const { return value; }
    static void Describe(Description<LayerMask>& type);

    static String LayerToName(int32_t layer);
    static int32_t NameToLayer(const String& layerName); ///< -1 if no layer has that name
    static int32_t GetMask(const Array<String>& layerNames);
};

} // namespace UlmarEngine
