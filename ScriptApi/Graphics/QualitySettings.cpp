/*
 * Asks the engine for the active colour space and casts its number to ColorSpace unchecked.
 */
#include "ScriptApi/Graphics/QualitySettings.h"

namespace UlmarEngine {
namespace {
Native<int32_t()> getActiveColorSpace{"UlmarEngine.QualitySettings::get_activeColorSpace"};
} // namespace

ColorSpace QualitySettings::activeColorSpace() { return ColorSpace(getActiveColorSpace()); }

} // namespace UlmarEngine
