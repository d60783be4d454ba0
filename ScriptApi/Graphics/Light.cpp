/*
 * Exposes a light's colour to scripts as a readable and writable property; the value lives in the
 * engine, so each read and write is a native call.
 */
#include "ScriptApi/Graphics/Light.h"

namespace UlmarEngine {
namespace {
Native<Color(const Light*)> getLightColor{"UlmarEngine.Light::INTERNAL_get_color"};
Native<void(Light*, const Color&)> setLightColor{"UlmarEngine.Light::INTERNAL_set_color"};
} // namespace

void Light::Describe(Description<Light>& type) {
    type.Class<Behaviour>("UlmarEngine.Light");
    type.Property("color", &Light::color, &Light::SetColor);
}
Color Light::color() const { return getLightColor(this); }
void Light::SetColor(const Color& color) { setLightColor(this, color); }

} // namespace UlmarEngine
