#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/Geometry/Rect.h"
#include "Runtime/Objects/PPtr.h"
#include <memory>
#include <utility>

class Camera;
struct CullResults;

/// Something that is drawn among the renderers, at a render queue, without being one: halos.
class CameraRenderable {
public:
    virtual void RenderRenderable(const CullResults& results) = 0;

protected:
    ~CameraRenderable() = default;
};

/// A script's OnRenderObject: called for every camera, after its scene is drawn.
class RenderObjectListener {
public:
    virtual void OnRenderObject() = 0;

protected:
    ~RenderObjectListener() = default;
};

/// Knows the enabled cameras, in the order of their depth, and renders them. Cameras that come or go while a pass
/// renders are queued until it ends. Main thread only.
class RenderManager : public Labeled<MemLabel::Manager> {
public:
    using CameraList = Vector<PPtr<Camera>, MemLabel::Manager>;

    RenderManager();
    ~RenderManager();

    void AddCamera(Camera& camera); // call it again after a change of its depth or its target
    void RemoveCamera(InstanceID camera);
    const CameraList& GetOnscreenCameras() const { return m_OnscreenCameras; }
    const CameraList& GetOffscreenCameras() const { return m_OffscreenCameras; } // those with a target texture

    /// Set by the particle systems: waits for their jobs, which write the bounds of their renderers.
    static inline void (*syncParticleJobs)() = nullptr;

    // Called once a frame each, in this order
    static void UpdateAllRenderers();
    void RenderOffscreenCameras();
    void RenderCameras();

    Camera* GetCurrentCamera() const; // is culling or rendering, or did so last; may be null
    void SetCurrentCamera(const Camera* camera);

    // In pixels
    const Rectf& GetWindowRect() const { return m_WindowRect; }
    void SetWindowRect(const Rectf& rect);
    const RectInt& GetCurrentViewport() const { return m_CurrentViewport; } // of the last camera that was set up
    void SetCurrentViewport(const RectInt& viewport) { m_CurrentViewport = viewport; }

    /// The render texture that a camera draws its scene into, and the one where the picture ends.
    struct SceneTarget {
        InstanceID intermediate = 0; // 0 when the scene is drawn into the target itself
        InstanceID target = 0;       // 0 for the screen
        RectInt viewport;            // the camera's part of the target
        bool isFiltered = false;     // image filters change the picture on its way
    };
    /// Called at the start of a camera's render. Returns the target of the camera that rendered before it in this
    /// frame.
    SceneTarget ExchangeSceneTarget(const SceneTarget& next) { return std::exchange(m_SceneTarget, next); }

    struct QueuedRenderable {
        int queue;
        CameraRenderable* renderable;
    };
    void AddCameraRenderable(CameraRenderable& renderable, int queue);
    void RemoveCameraRenderable(CameraRenderable& renderable);
    std::span<const QueuedRenderable> GetCameraRenderables() const { return m_Renderables; } // by ascending queue

    void AddRenderObjectListener(MemberList<RenderObjectListener>::Node& node) { m_RenderObjectListeners.Add(node); }
    void InvokeOnRenderObjectCallbacks();

private:
    static constexpr int kInitialWindowSize = 128;

    void MoveCamerasWithoutTargetToScreen();
    void RenderPass(const CameraList& cameras);
    void CullAndRender(Camera& camera);
    void ApplyQueuedChanges();

    PPtr<Camera> m_CurrentCamera{0};
    CameraList m_OnscreenCameras, m_OffscreenCameras;
    CameraList m_CamerasToAdd, m_CamerasToRemove;
    bool m_InsideRendering = false;
    Rectf m_WindowRect = {0, 0, kInitialWindowSize, kInitialWindowSize};
    RectInt m_CurrentViewport = {0, 0, kInitialWindowSize, kInitialWindowSize};
    Vector<QueuedRenderable, MemLabel::Manager> m_Renderables;
    SceneTarget m_SceneTarget; // the target of the camera that rendered last in this frame
    MemberList<RenderObjectListener> m_RenderObjectListeners;
    std::unique_ptr<CullResults> m_CullResults; // used by one camera after the other
};

RenderManager& GetRenderManager();
void CreateRenderManager();
void DestroyRenderManager();
