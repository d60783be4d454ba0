/*
 * Gets a render texture's size from engine functions of its own, through overrides of Texture's
 * virtual methods, and describes the class with Texture as its base.
 */
#include "ScriptApi/Graphics/RenderTexture.h"

namespace UlmarEngine {
namespace {
Native<int32_t(const RenderTexture*)> getRenderTextureWidth{"UlmarEngine.RenderTexture::Internal_GetWidth"};
Native<int32_t(const RenderTexture*)> getRenderTextureHeight{"UlmarEngine.RenderTexture::Internal_GetHeight"};
} // namespace

void RenderTexture::Describe(Description<RenderTexture>& type) { type.Class<Texture>("UlmarEngine.RenderTexture"); }
int32_t RenderTexture::width() const { return getRenderTextureWidth(this); }
int32_t RenderTexture::height() const { return getRenderTextureHeight(this); }

} // namespace UlmarEngine
