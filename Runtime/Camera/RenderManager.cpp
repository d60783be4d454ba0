#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/ITerrainManager.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Textures/RenderTexture.h"
#include <cassert>

static RenderManager* s_RenderManager;

RenderManager& GetRenderManager() { return *s_RenderManager; }
void CreateRenderManager() { s_RenderManager = new RenderManager; }
void DestroyRenderManager() { delete std::exchange(s_RenderManager, nullptr); }

RenderManager::RenderManager() : m_CullResults(std::make_unique<CullResults>()) {}
RenderManager::~RenderManager() = default;

Camera* RenderManager::GetCurrentCamera() const { return m_CurrentCamera; }
void RenderManager::SetCurrentCamera(const Camera* camera) { m_CurrentCamera = camera; }

static void Erase(RenderManager::CameraList& cameras, InstanceID id) {
    std::erase_if(cameras, [id](PPtr<Camera> camera) { return camera.GetInstanceID() == id; });
}

void RenderManager::AddCamera(Camera& camera) {
    assert(IsMainThread());
    const InstanceID id = camera.GetInstanceID();
    Erase(m_CamerasToRemove, id);
    Erase(m_CamerasToAdd, id);
    if (m_InsideRendering) {
        m_CamerasToAdd.push_back(&camera);
        return;
    }
    Erase(m_OnscreenCameras, id);
    Erase(m_OffscreenCameras, id);
    CameraList& cameras = camera.GetTargetTexture() ? m_OffscreenCameras : m_OnscreenCameras;
    const auto firstDeeper = std::find_if(cameras.begin(), cameras.end(), [&](const Camera* other) {
        return other && other->GetDepth() > camera.GetDepth();
    });
    cameras.insert(firstDeeper, &camera);
}

void RenderManager::RemoveCamera(InstanceID camera) {
    Erase(m_CamerasToAdd, camera);
    Erase(m_CamerasToRemove, camera);
    if (m_InsideRendering)
        m_CamerasToRemove.emplace_back(camera);
    else {
        Erase(m_OnscreenCameras, camera);
        Erase(m_OffscreenCameras, camera);
    }
    if (m_CurrentCamera.GetInstanceID() == camera)
        m_CurrentCamera = m_OnscreenCameras.empty() ? PPtr<Camera>() : m_OnscreenCameras.front();
}

/// AddCamera and RemoveCamera take the camera out of the queues, so both loops end.
void RenderManager::ApplyQueuedChanges() {
    while (!m_CamerasToRemove.empty()) {
        const PPtr<Camera> camera = m_CamerasToRemove.front();
        if (camera) camera->GetIntermediateRenderers().Clear(); // they must not show in a later frame
        RemoveCamera(camera.GetInstanceID());
    }
    while (!m_CamerasToAdd.empty()) {
        if (Camera* camera = m_CamerasToAdd.front())
            AddCamera(*camera);
        else
            RemoveCamera(m_CamerasToAdd.front().GetInstanceID());
    }
}

void RenderManager::SetWindowRect(const Rectf& rect) {
    constexpr int kUnchanged = -1;
    m_WindowRect = rect;
    if (HasGfxDevice()) // the screen's buffers count against the memory budget of shadow maps
        GetGfxDevice().GetLiveStats().SetLimits(FloatToInt(rect.width), FloatToInt(rect.height), kUnchanged, kUnchanged,
                                                kUnchanged, kUnchanged);
    for (Camera* camera : m_OnscreenCameras)
        if (camera) camera->RefreshImplicitAspect();
}

void RenderManager::UpdateAllRenderers() {
    if (syncParticleJobs) syncParticleJobs();
    UpdatePendingRenderers();
}

void RenderManager::RenderOffscreenCameras() {
    MoveCamerasWithoutTargetToScreen();
    const RectInt viewport = m_CurrentViewport;
    m_SceneTarget = {};
    RenderPass(m_OffscreenCameras);
    m_CurrentViewport = viewport;
}

void RenderManager::RenderCameras() { RenderPass(m_OnscreenCameras); }

/// A camera isn't told when its target texture is destroyed.
void RenderManager::MoveCamerasWithoutTargetToScreen() {
    for (size_t i = m_OffscreenCameras.size(); i-- > 0;)
        if (Camera* camera = m_OffscreenCameras[i]; camera && !camera->GetTargetTexture())
            camera->SetTargetTexture(nullptr);
}

void RenderManager::RenderPass(const CameraList& cameras) {
    m_InsideRendering = true;
    for (Camera* camera : cameras) {
        m_CurrentCamera = camera;
        if (camera && camera->IsActiveAndEnabled()) CullAndRender(*camera);
    }
    if (GetActiveRenderTexture()) RenderTexture::SetActive(nullptr); // resolves it, and the GUI draws to the screen
    m_InsideRendering = false;
    ApplyQueuedChanges();
}

/// A script may show an object to one camera alone: it switches the renderer in OnPreCull, and back in OnPostRender.
static bool AnnounceCull(Camera& camera) {
    bool isAnnounced;
    {
        const RendererScene::ChangeLock lock(GetRendererScene());
        isAnnounced = camera.AnnounceCull();
    }
    UpdatePendingRenderers(true);
    return isAnnounced;
}

void RenderManager::CullAndRender(Camera& camera) {
    RendererScene& scene = GetRendererScene();
    scene.InitializeOcclusionIfNeeded();
    const bool isAnnounced = AnnounceCull(camera);
    const RendererScene::ChangeLock lock(scene);
    if (isAnnounced) camera.CullAnnounced(*m_CullResults);
    if (camera.IsActiveAndEnabled()) camera.Render(*m_CullResults, Camera::kSetRenderTarget);
    camera.GetIntermediateRenderers().Clear(); // even if nothing was rendered, or they would pile up
    m_CullResults->Clear();
    if (ITerrainManager* terrains = GetITerrainManager()) terrains->CameraHasDrawn();
}

void RenderManager::AddCameraRenderable(CameraRenderable& renderable, int queue) {
    const auto place = std::ranges::upper_bound(m_Renderables, queue, {}, &QueuedRenderable::queue);
    m_Renderables.insert(place, {queue, &renderable});
}

void RenderManager::RemoveCameraRenderable(CameraRenderable& renderable) {
    std::erase_if(m_Renderables, [&](const QueuedRenderable& entry) { return entry.renderable == &renderable; });
}

void RenderManager::InvokeOnRenderObjectCallbacks() {
    m_RenderObjectListeners.ForEach([](RenderObjectListener& listener) { listener.OnRenderObject(); });
}
