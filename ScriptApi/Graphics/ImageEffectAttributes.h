#pragma once

/// What a description can say about the image filter of a script beside a camera:
///     void OnRenderImage(Ref<RenderTexture> source, Ref<RenderTexture> destination); // null: the screen
///     type.Method("OnRenderImage", &Bloom::OnRenderImage, ImageEffectTransformsToLDR());
namespace UlmarEngine {

struct ImageEffectOpaque {};          ///< the filter runs before transparent objects are drawn, not after
struct ImageEffectTransformsToLDR {}; ///< the filter's output needs no high dynamic range

} // namespace UlmarEngine
