#pragma once

class Camera;
class Light;
class RenderTexture;
struct Matrix4x4f;
struct ShadowMap;

// The shader values with which a pass reads a shadow map.

/// zeroFadeZW: the shadows don't fade with distance, because dual lightmaps blend them away instead.
void SetShadowReceiverConstants(const Camera& camera, const Light& light, RenderTexture& shadowMap,
                                const Matrix4x4f& worldToShadow, bool zeroFadeZW);
void SetCascadeShaderParams(const ShadowMap& map); // the splits, and all matrices but the first
void SetLightPositionRange(const Light& light);    // for the casters and the receivers of a point light
