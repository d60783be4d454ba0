#include "ScriptApi/Graphics/Texture.h"

namespace UlmarEngine {
namespace {
template <class T> using TextureGetter = Native<T(const Texture*)>;
template <class T> using TextureSetter = Native<void(Texture*, T)>;

TextureGetter<int32_t> getTextureWidth{"UlmarEngine.Texture::Internal_GetWidth"};
TextureGetter<int32_t> getTextureHeight{"UlmarEngine.Texture::Internal_GetHeight"};
TextureGetter<int32_t> getFilterMode{"UlmarEngine.Texture::get_filterMode"};
TextureSetter<int32_t> setFilterMode{"UlmarEngine.Texture::set_filterMode"};
TextureGetter<int32_t> getAnisoLevel{"UlmarEngine.Texture::get_anisoLevel"};
TextureSetter<int32_t> setAnisoLevel{"UlmarEngine.Texture::set_anisoLevel"};
TextureGetter<int32_t> getWrapMode{"UlmarEngine.Texture::get_wrapMode"};
TextureSetter<int32_t> setWrapMode{"UlmarEngine.Texture::set_wrapMode"};
TextureGetter<float> getMipMapBias{"UlmarEngine.Texture::get_mipMapBias"};
TextureSetter<float> setMipMapBias{"UlmarEngine.Texture::set_mipMapBias"};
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

int32_t Texture::width() const { return getTextureWidth(this); }
int32_t Texture::height() const { return getTextureHeight(this); }
FilterMode Texture::filterMode() const { return FilterMode(getFilterMode(this)); }
void Texture::SetFilterMode(FilterMode mode) { setFilterMode(this, int32_t(mode)); }
int32_t Texture::anisoLevel() const { return getAnisoLevel(this); }
void Texture::SetAnisoLevel(int32_t level) { setAnisoLevel(this, level); }
TextureWrapMode Texture::wrapMode() const { return TextureWrapMode(getWrapMode(this)); }
void Texture::SetWrapMode(TextureWrapMode mode) { setWrapMode(this, int32_t(mode)); }
float Texture::mipMapBias() const { return getMipMapBias(this); }
void Texture::SetMipMapBias(float bias) { setMipMapBias(this, bias); }

} // namespace UlmarEngine
