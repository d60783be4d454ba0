#include "ScriptApi/Graphics/RenderTexture.h"

namespace UlmarEngine {
namespace {
Native<int32_t(const RenderTexture*)> getWidth{"UlmarEngine.RenderTexture::Internal_GetWidth"};
Native<int32_t(const RenderTexture*)> getHeight{"UlmarEngine.RenderTexture::Internal_GetHeight"};
} // namespace

void RenderTexture::Describe(Description<RenderTexture>& type) { type.Class<Texture>("UlmarEngine.RenderTexture"); }
int32_t RenderTexture::width() const { return getWidth(this); }
int32_t RenderTexture::height() const { return getHeight(this); }

} // namespace UlmarEngine
