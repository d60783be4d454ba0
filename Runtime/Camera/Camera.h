#pragma once
#include "Runtime/Camera/RenderingPath.h"
#include "Runtime/Camera/Scene/IntermediateRenderers.h"
#include "Runtime/GfxDevice/RenderSurface.h"
#include "Runtime/Math/BitField.h"
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Geometry/Ray.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/Behaviour.h"
#include <cassert>
#include <memory>
#include <optional>
#include <string>

class Material;
class RenderTexture;
class Shader;
struct CullResults;
struct ImageFilter;
struct RenderLoop;
struct SceneCullingParameters;

/// Turns the scene into pixels. While it is enabled, the RenderManager calls Cull and then Render once a frame.
///
/// It looks along its transform's +z, which is -z in camera space; the transform's scale is ignored. Matrices follow
/// from the parameters ("implicit") until one is set, and are cached. Screen points are pixels of the target from its
/// lower left corner, viewport points go from 0 to 1 across the camera's part of it; z is the distance along the view.
class Camera : public Behaviour {
    ENGINE_CLASS(Camera, Behaviour, 20)
public:
    enum ClearMode : uint32_t { kClearSkybox = 1, kClearSolidColor, kClearDepthOnly, kClearNothing };
    enum TransparencySortMode : int { kSortDefault, kSortPerspective, kSortOrthographic };
    enum DepthTextureMode : int { kDepthTexture = 1, kDepthNormalsTexture = 2 }; // flags

    Camera();

    // The lens
    float GetFov() const { return m_FieldOfView; } // vertical, in degrees
    float GetNear() const { return m_NearClip; }
    float GetFar() const { return m_FarClip; }
    bool IsOrthographic() const { return m_Orthographic; }
    float GetOrthographicSize() const { return m_OrthographicSize; } // half the view's height, in world units
    float GetAspect() const { return m_Aspect; }
    void SetFov(float degrees) { ChangeLens(m_FieldOfView, degrees); }
    void SetNear(float distance) { ChangeLens(m_NearClip, distance); }
    void SetFar(float distance) { ChangeLens(m_FarClip, distance); }
    void SetOrthographic(bool orthographic) { ChangeLens(m_Orthographic, orthographic); }
    void SetOrthographicSize(float size) { ChangeLens(m_OrthographicSize, size); }
    void SetAspect(float aspect);
    void ComputeAspect(); // from now on, the aspect follows the pixel rectangle
    void RefreshImplicitAspect();

    // Matrices
    const Matrix4x4f& GetWorldToCameraMatrix() const;
    Matrix4x4f GetCameraToWorldMatrix() const;
    const Matrix4x4f& GetProjectionMatrix() const;
    const Matrix4x4f& GetWorldToClipMatrix() const;
    void SetWorldToCameraMatrix(const Matrix4x4f& matrix);
    void SetProjectionMatrix(const Matrix4x4f& matrix);
    void ResetProjectionMatrix();
    bool IsProjectionImplicit() const { return m_ImplicitProjection; }
    Matrix4x4f GetProjectionMatrixForNear(float near) const; // from the last projection that was not oblique
    Matrix4x4f GetProjectionMatrixForNearFar(float near, float far) const;
    // Distances of the projection's near and far planes, also for a projection that was set.
    float GetProjectionNear() const;
    float GetProjectionFar() const;
    Vector3f GetPosition() const;
    float GetNearness(const Vector3f& center) const;           // sort key of transparent objects in its last render
    const Vector3f& GetVelocity() const { return m_Velocity; } // world units per second, between its last two renders

    // Where it draws
    const Rectf& GetNormalizedViewportRect() const { return m_NormalizedViewPortRect; }
    void SetNormalizedViewportRect(const Rectf& rect);
    Rectf GetPixelRect(bool zeroOrigin = true) const; // with zeroOrigin relative to the window, else to the screen
    Rectf GetRenderRectangle() const;                 // GetPixelRect(false), or all of an image filter's target
    RenderTexture* GetTargetTexture() const;          // null for the screen
    void SetTargetTexture(RenderTexture* texture);
    struct TargetBuffer {
        RenderSurfaceHandle surface = nullptr;
        InstanceID owner = 0; // the surface's render texture; 0 for the surface of a display
        bool operator==(const TargetBuffer&) const = default;
    };
    /// In place of a target texture: up to four colour surfaces and a depth surface. When an owner releases its
    /// surface, the camera draws to the screen.
    void SetTargetBuffers(std::span<const TargetBuffer> colors, TargetBuffer depth);
    bool DrawsInto(RenderSurfaceHandle color, RenderSurfaceHandle depth) const; // whether either is a target buffer
    void SetCubeMapFace(int face) { m_CubeMapFace = face; } // face of a cube-map target; -1 for none
    /// During a render: the target texture, or a target of the image filters. Null for the back buffer.
    RenderTexture* GetCurrentTargetTexture() const;
    void SetCurrentTargetTexture(RenderTexture* texture);

    // What it draws, and how
    float GetDepth() const { return m_Depth; } // lower ones render first
    void SetDepth(float depth);
    ClearMode GetClearFlags() const { return ClearMode(m_ClearFlags); }
    void SetClearFlags(uint32_t mode) { m_ClearFlags = mode; }
    void SetBackgroundColor(const ColorRGBAf& color) { m_BackGroundColor = color; }
    uint32_t GetCullingMask() const { return m_CullingMask.m_Bits; }
    void SetCullingMask(uint32_t layers) { m_CullingMask.m_Bits = layers; }
    int GetEventMask() const { return m_EventMask; }
    void SetEventMask(int layers) { m_EventMask = layers; }
    std::span<const float, kLayerCount> GetLayerCullDistances() const { return m_LayerCullDistances; } // 0 for no limit
    void SetLayerCullDistance(int layer, float distance) {
        assert(layer >= 0 && layer < kLayerCount);
        m_LayerCullDistances[layer] = distance;
    }
    bool GetLayerCullSpherical() const { return m_LayerCullSpherical; }
    void SetLayerCullSpherical(bool spherical) { m_LayerCullSpherical = spherical; }
    void SetUseOcclusionCulling(bool use) { m_OcclusionCulling = use; }
    TransparencySortMode GetTransparencySortMode() const { return m_TransparencySortMode; }
    void SetTransparencySortMode(TransparencySortMode mode) { m_TransparencySortMode = mode; }
    int GetDepthTextureMode() const { return m_DepthTextureMode; }
    void SetDepthTextureMode(int mode) { m_DepthTextureMode = mode; }
    RenderingPath GetRenderingPath() const; // the chosen one, or the best that this device supports
    void SetRenderingPath(RenderingPath path) { m_RenderingPath = path; }
    bool GetUsesHDR() const { return m_UsesHDR; } // in the current or last render
    void SetHDR(bool hdr) { m_HDR = hdr; }
    void SetReplacementShader(Shader* shader, const char* tag);
    IntermediateRenderers& GetIntermediateRenderers() { return m_IntermediateRenderers; } // drawn by its next render
    void AddImageFilter(const ImageFilter& filter);
    void RemoveImageFilter(const ImageFilter& filter);

    // Conversions. A point that has no counterpart gives (0, 0, 0).
    Vector3f WorldToScreenPoint(const Vector3f& point, bool* ok = nullptr) const;
    Vector3f WorldToViewportPoint(const Vector3f& point) const;
    Vector3f ScreenToViewportPoint(const Vector3f& point) const;
    Vector3f ScreenToWorldPoint(const Vector3f& point) const;
    Vector3f ViewportToWorldPoint(const Vector3f& point) const;
    Vector3f ViewportToCameraPoint(const Vector3f& point) const;
    Ray ScreenPointToRay(const Vector2f& point) const; // from the near plane
    float CalculateFarPlaneWorldSpaceLength() const;   // width of the view there
    float CalculateNearPlaneWorldSpaceLength() const;

    // Culling
    struct CullRequest {
        bool cullShadowCasters = true; // lights too
        bool useOcclusionCulling = true;
    };
    bool IsValidToRender() const;
    /// Hold a RendererScene::ChangeLock from here to the end of Render: the results index the scene.
    void Cull(CullResults& results) {
        if (AnnounceCull()) CullAnnounced(results);
    }
    // The two halves of Cull. Scripts run in the first, and it returns whether there is anything to cull after them.
    bool AnnounceCull();
    void CullAnnounced(CullResults& results) { CustomCull({true, m_OcclusionCulling}, results); }
    void CustomCull(const CullRequest& request, CullResults& results);
    void CalculateCullingParameters(SceneCullingParameters& parameters) const;
    /// The planes of a world-to-clip matrix, with exact near and far planes where the transform gives the view. Returns
    /// the distance term that the far plane would have at the camera.
    float CalculateFrustumPlanes(std::span<Plane, 6> planes, const Matrix4x4f& worldToClip, float far) const;

    // Rendering
    enum RenderFlags : int {
        kStandalone = 1, // rendered outside the RenderManager's passes
        kSetRenderTarget = 2,
        kPrepareImageFilters = 4,
        kAfterOpaqueFilters = 0x10, // draws into the target that the opaque image filters wrote
    };
    void Render(CullResults& results, int flags);
    /// Target, viewport, matrices and shader values. The loops call it again after they drew elsewhere.
    void SetupRender(int flags);
    void StandaloneSetup(); // makes this the current camera, and sets it up
    void SetCameraShaderProps();
    void Clear(bool colorOnly = false); // what its clear flags name
    void RenderSkybox();
    Material* GetSkyboxMaterial() const;
    bool UsesImageEffectRenderTexture() const;
    bool GrabsBackBufferForImageEffects() const;
    static Shader* GetCameraDepthTextureShader(); // these two return null if the shader is missing or unsupported
    static Shader* GetCameraDepthNormalsTextureShader();

    void TransformChanged(int changes);
    void ResetToDefaults() override;
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

protected:
    ~Camera() override;
    void JoinManager() override;
    void LeaveManager() override;

private:
    static constexpr int kMaxTargetBuffers = 4;
    struct TargetBuffers { // with a count of 0, the camera draws into its target texture or the back buffer
        int count = 0;
        TargetBuffer colors[kMaxTargetBuffers], depth;
        bool operator==(const TargetBuffers&) const = default;
    };
    struct DepthTextureKind;

    template <class T> void ChangeLens(T& parameter, T value) {
        parameter = value;
        m_ProjectionDirty = m_WorldToClipDirty = true;
    }
    void ChangeTarget(RenderTexture* texture, const TargetBuffers& buffers);
    const TargetBuffers* GetLiveTargetBuffers() const;
    void FinishJoining();
    void Reregister();
    static bool IsHDRFormatSupported();
    void WarnAboutUnsupportedHDR() const;
    std::optional<Vector3f> Unproject(const Vector3f& screenPoint) const;
    float CalculateWidthAtDistance(float distance) const;

    void PrepareCullingParameters(const CullRequest& request, CullResults& results);
    void RefreshIntermediateNodeLists(SceneCullingParameters& parameters) const;
    void SetupCullingCamera(SceneCullingParameters& parameters, float farPlaneOrigin) const;

    void RenderScene(CullResults& results);
    void UpdateVelocity();
    void RenderFlaresAndOnRenderObject();
    RenderTexture* ChooseRenderTarget(int flags);
    void FillIntermediateTarget(RenderTexture* intermediate) const; // null if the scene is drawn into the target itself
    void ActivateRenderTarget();
    void UpdateDepthTextures(const CullResults& results);
    bool RenderDepthTexture(const CullResults& results, RenderTexture*& slot, const DepthTextureKind& kind);
    void ReleaseRenderResources();

    mutable Matrix4x4f m_WorldToCamera, m_Projection, m_WorldToClip;
    Matrix4x4f m_CullingProjection; // the last projection that was set and is not oblique
    mutable bool m_WorldToCameraDirty = true, m_ProjectionDirty = true, m_WorldToClipDirty = true;
    bool m_ImplicitWorldToCamera = true, m_ImplicitProjection = true, m_ImplicitCullingProjection = true;
    bool m_ImplicitAspect = true;

    // Stored; ResetToDefaults has their first values.
    uint32_t m_ClearFlags;
    ColorRGBAf m_BackGroundColor;
    Rectf m_NormalizedViewPortRect;
    float m_NearClip, m_FarClip, m_FieldOfView, m_OrthographicSize;
    float m_Depth;
    BitField m_CullingMask;
    int m_RenderingPath;
    PPtr<RenderTexture> m_TargetTexture{0};
    uint32_t m_TargetDisplay;
    float m_StereoConvergence, m_StereoSeparation;
    bool m_Orthographic, m_HDR, m_OcclusionCulling;

    float m_Aspect = 1;
    TargetBuffers m_TargetBuffers;
    int m_CubeMapFace = -1;
    int m_EventMask = -1;
    float m_LayerCullDistances[kLayerCount] = {};
    bool m_LayerCullSpherical = false;
    TransparencySortMode m_TransparencySortMode = kSortDefault;
    int m_DepthTextureMode = 0;
    PPtr<Shader> m_ReplacementShader{0};
    std::string m_ReplacementTag;
    Vector3f m_Velocity, m_LastPosition;
    IntermediateRenderers m_IntermediateRenderers;

    // State of the render in progress
    std::unique_ptr<RenderLoop> m_RenderLoop;
    PPtr<RenderTexture> m_CurrentTarget{0};
    RenderTexture *m_DepthTexture = nullptr, *m_DepthNormalsTexture = nullptr;
    RenderingPath m_CulledPath = kRenderPathForward; // scripts may choose another in the middle
    bool m_UsesHDR = false, m_IsCulling = false, m_IsRendering = false;
};
