#pragma once

/// What a description can say about the image filter of a script beside a camera:
///     void OnRenderImage(Ref<RenderTexture> source, Ref<RenderTexture> destination); // null: the screen
///     type.Method("OnRenderImage", &Bloom::OnRenderImage, ImageEffectTransformsToLDR());
namespace UlmarEngine {

struct ImageEffectOpaque {};          ///< it runs before the transparent objects are drawn, not at the end
struct ImageEffectTransformsToLDR {}; ///< what it writes needs no high dynamic range

} // namespace UlmarEngine
