/*
 * Asks the engine for the names and numbers of layers and builds bit masks from names.
 */
#include "ScriptApi/Object/LayerMask.h"

namespace UlmarEngine {
namespace {
Native<String(int32_t)> layerToName{"UlmarEngine.LayerMask::LayerToName"};
Native<int32_t(const String&)> nameToLayer{"UlmarEngine.LayerMask::NameToLayer"};
} // namespace

void LayerMask::Describe(Description<LayerMask>& type) {
    type.Struct("UlmarEngine.LayerMask");
    type.Field("value", &LayerMask::value);
}

String LayerMask::LayerToName(int32_t layer) { return layerToName(layer); }
int32_t LayerMask::NameToLayer(const String& layerName) { return nameToLayer(layerName); }
// Unknown names add nothing, and a repeated name sets the same bit again. Layers 0 and 5 give 1 |
// 32 = 33; an empty list gives 0.
int32_t LayerMask::GetMask(const Array<String>& layerNames) {
    int32_t mask = 0;
    for (auto& name : layerNames)
        if (int32_t layer = NameToLayer(name); layer != -1) mask |= 1 << layer;
    return mask;
}

} // namespace UlmarEngine
