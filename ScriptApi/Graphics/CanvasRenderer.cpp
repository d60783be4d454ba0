/*
 * Hands color, material, mask flag and vertices of a user interface piece to the engine. Both
 * SetVertices overloads first ask FitsBuffer whether 16-bit indices can address the vertices; if
 * not, a warning is logged and the engine gets none. Describe registers the members that can be
 * called by name.
 */
#include "ScriptApi/Graphics/CanvasRenderer.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {
namespace {
Native<Color(const CanvasRenderer*)> getCanvasRendererColor{"UlmarEngine.CanvasRenderer::GetColor"};
Native<void(CanvasRenderer*, const Color&)> setCanvasRendererColor{
    "UlmarEngine.CanvasRenderer::INTERNAL_CALL_SetColor"};
Native<void(CanvasRenderer*, bool)> setIsMask{"UlmarEngine.CanvasRenderer::set_isMask"};
Native<void(CanvasRenderer*, const Ref<Material>&, const Ref<Texture>&)> setMaterial{
    "UlmarEngine.CanvasRenderer::SetMaterial"};
Native<void(CanvasRenderer*, const List<UIVertex>&)> setCanvasRendererVertices{
    "UlmarEngine.CanvasRenderer::SetVerticesInternal"};
Native<void(CanvasRenderer*, const Array<UIVertex>&, int32_t size)> setVerticesOfArray{
    "UlmarEngine.CanvasRenderer::SetVerticesInternalArray"};
Native<void(CanvasRenderer*)> clearCanvasRenderer{"UlmarEngine.CanvasRenderer::Clear"};
Native<int32_t(const CanvasRenderer*)> getAbsoluteDepth{"UlmarEngine.CanvasRenderer::get_absoluteDepth"};
} // namespace

void CanvasRenderer::Describe(Description<CanvasRenderer>& type) {
    type.Class<Component>("UlmarEngine.CanvasRenderer");
    type.Property("isMask", nullptr, &CanvasRenderer::SetIsMask);
    type.Method("SetColor", &CanvasRenderer::SetColor);
    type.Method("SetMaterial", &CanvasRenderer::SetMaterial);
    // SetVertices is overloaded, so the signature has to be spelled out to pick one. The overload
    // for lists is not registered.
    type.Method<void(const Array<UIVertex>&, int32_t)>("SetVertices", &CanvasRenderer::SetVertices);
    type.Method("Clear", &CanvasRenderer::Clear);
}

Color CanvasRenderer::GetColor() const { return getCanvasRendererColor(this); }
void CanvasRenderer::SetColor(const Color& color) { setCanvasRendererColor(this, color); }
void CanvasRenderer::SetIsMask(bool isMask) { setIsMask(this, isMask); }
void CanvasRenderer::SetMaterial(const Ref<Material>& material, const Ref<Texture>& texture) {
    setMaterial(this, material, texture);
}

bool CanvasRenderer::FitsBuffer(int32_t vertexCount) const {
    constexpr uint16_t kMostVertices = UINT16_MAX; // indices have 16 bits
    // The limit itself still fits. In quads of four, 16383 make 65532 vertices and pass, while
    // 16384 make 65536 and fail.
    if (vertexCount <= kMostVertices) return true;
    // The cast only serves to name this renderer as the object the warning is about.
    Debug::LogWarning(Format("This renderer draws nothing: it can't take more than {0} vertices.", kMostVertices),
                      const_cast<CanvasRenderer*>(this));
    return false;
}
void CanvasRenderer::SetVertices(List<UIVertex>& vertices) {
    // This empties the caller's own list, so a caller that needs its vertices later must keep a
    // copy.
    if (!FitsBuffer(vertices.Count())) vertices.Clear();
    // Called even with an emptied list, so that the engine is told of the empty result instead of
    // keeping the earlier vertices.
    setCanvasRendererVertices(this, vertices);
}
void CanvasRenderer::SetVertices(const Array<UIVertex>& vertices, int32_t size) {
    // The array stays as it is; only the count drops to 0, for example for a size of 65536.
    setVerticesOfArray(this, vertices, FitsBuffer(size) ? size : 0);
}
void CanvasRenderer::Clear() { clearCanvasRenderer(this); }
int32_t CanvasRenderer::absoluteDepth() const { return getAbsoluteDepth(this); }

} // namespace UlmarEngine
