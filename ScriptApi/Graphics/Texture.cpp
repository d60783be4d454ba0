#include "ScriptApi/Graphics/Texture.h"

namespace UlmarEngine {
namespace {
template <class T> using Getter = Native<T(const Texture*)>;
template <class T> using Setter = Native<void(Texture*, T)>;

Getter<int32_t> getWidth{"UlmarEngine.Texture::Internal_GetWidth"};
Getter<int32_t> getHeight{"UlmarEngine.Texture::Internal_GetHeight"};
Getter<int32_t> getFilterMode{"UlmarEngine.Texture::get_filterMode"};
Setter<int32_t> setFilterMode{"UlmarEngine.Texture::set_filterMode"};
Getter<int32_t> getAnisoLevel{"UlmarEngine.Texture::get_anisoLevel"};
Setter<int32_t> setAnisoLevel{"UlmarEngine.Texture::set_anisoLevel"};
Getter<int32_t> getWrapMode{"UlmarEngine.Texture::get_wrapMode"};
Setter<int32_t> setWrapMode{"UlmarEngine.Texture::set_wrapMode"};
Getter<float> getMipMapBias{"UlmarEngine.Texture::get_mipMapBias"};
Setter<float> setMipMapBias{"UlmarEngine.Texture::set_mipMapBias"};
} // namespace

void Texture::Describe(Description<Texture>& type) {
    type.Class<Object>("UlmarEngine.Texture");
    type.Property("width", &Texture::width);
    type.Property("height", &Texture::height);
    type.Property("filterMode", &Texture::filterMode, &Texture::SetFilterMode);
    type.Property("anisoLevel", &Texture::anisoLevel, &Texture::SetAnisoLevel);
    type.Property("wrapMode", &Texture::wrapMode, &Texture::SetWrapMode);
    type.Property("mipMapBias", &Texture::mipMapBias, &Texture::SetMipMapBias);
}

int32_t Texture::width() const { return getWidth(this); }
int32_t Texture::height() const { return getHeight(this); }
FilterMode Texture::filterMode() const { return FilterMode(getFilterMode(this)); }
void Texture::SetFilterMode(FilterMode mode) { setFilterMode(this, int32_t(mode)); }
int32_t Texture::anisoLevel() const { return getAnisoLevel(this); }
void Texture::SetAnisoLevel(int32_t level) { setAnisoLevel(this, level); }
TextureWrapMode Texture::wrapMode() const { return TextureWrapMode(getWrapMode(this)); }
void Texture::SetWrapMode(TextureWrapMode mode) { setWrapMode(this, int32_t(mode)); }
float Texture::mipMapBias() const { return getMipMapBias(this); }
void Texture::SetMipMapBias(float bias) { setMipMapBias(this, bias); }

} // namespace UlmarEngine
