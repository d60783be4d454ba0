#pragma once

class RenderTexture;

/// Softens screen-space shadows with eight Poisson-disc taps. Takes a temporary render texture and returns one, which
/// is the active target then: a new one in place of the source, or the source as it is when there is no blur shader.
RenderTexture* BlurScreenShadows(RenderTexture& source, float cameraFar, float softness, float softnessFade);
