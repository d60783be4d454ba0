#include "ScriptApi/Graphics/Light.h"

namespace UlmarEngine {
namespace {
Native<Color(const Light*)> getColor{"UlmarEngine.Light::INTERNAL_get_color"};
Native<void(Light*, const Color&)> setColor{"UlmarEngine.Light::INTERNAL_set_color"};
} // namespace

void Light::Describe(Description<Light>& type) {
    type.Class<Behaviour>("UlmarEngine.Light");
    type.Property("color", &Light::color, &Light::SetColor);
}
Color Light::color() const { return getColor(this); }
void Light::SetColor(const Color& color) { setColor(this, color); }

} // namespace UlmarEngine
