#include "Runtime/Camera/RegisterCameras.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/Flare.h"
#include "Runtime/Camera/Effects/FlareLayer.h"
#include "Runtime/Camera/Effects/FlareManager.h"
#include "Runtime/Camera/Effects/HaloManager.h"
#include "Runtime/Camera/Effects/Skybox.h"
#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Camera/GUI/GUIElementRegistry.h"
#include "Runtime/Camera/GUI/GUILayer.h"
#include "Runtime/Camera/GraphicsSettings.h"
#include "Runtime/Camera/Lighting/RegisterLighting.h"
#include "Runtime/Camera/Occlusion/OcclusionPortal.h"
#include "Runtime/Camera/Occlusion/SceneSettings.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/LODGroupManager.h"
#include "Runtime/Camera/Scene/MeshIntermediateRenderer.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Camera/Scene/RendererAnimationBindings.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/ICameras.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Transfer/FormerFieldNames.h"

namespace {
class CamerasModule final : public ICameras {
    static Camera& Get(InstanceID id) { return *PPtr<Camera>(id); }

    Rectf GetWindowRect() override { return GetRenderManager().GetWindowRect(); }
    std::vector<InstanceID> GetCameras() override {
        std::vector<InstanceID> ids;
        for (PPtr<Camera> camera : GetRenderManager().GetOnscreenCameras())
            if (camera) ids.push_back(camera.GetInstanceID());
        return ids;
    }
    InstanceID GetCurrentCamera() override {
        return PPtr<Camera>(GetRenderManager().GetCurrentCamera()).GetInstanceID();
    }
    bool GetGrabSource(GrabSource& source) override {
        const Camera* camera = GetRenderManager().GetCurrentCamera();
        if (!camera) return false;
        source = {camera->GetPixelRect(), RoundRectToPixels(camera->GetRenderRectangle()),
                  camera->GetProjectionMatrix(), camera->GetUsesHDR()};
        return true;
    }

    bool Has(InstanceID id) override { return PPtr<Camera>(id).Deref(); }
    View GetView(InstanceID id) override {
        const Camera& camera = Get(id);
        return {camera.GetNormalizedViewportRect(), camera.GetProjectionMatrix(), !camera.IsProjectionImplicit()};
    }
    void SetView(InstanceID id, const View& view) override {
        Camera& camera = Get(id);
        camera.SetNormalizedViewportRect(view.viewport);
        if (view.hasOwnProjection)
            camera.SetProjectionMatrix(view.projection);
        else
            camera.ResetProjectionMatrix();
    }
    Rectf GetPixelRect(InstanceID id) override { return Get(id).GetPixelRect(); }
    bool IsOrthographic(InstanceID id) override { return Get(id).IsOrthographic(); }
} s_Module;

void StopDrawingInto(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    for (InstanceID id : FindInstanceIDsOfClass(Camera::kClassID, true)) // disabled ones too
        if (Camera* camera = PPtr<Camera>(id); camera->DrawsInto(color, depth)) camera->SetTargetTexture(nullptr);
}

FilledSlots s_Slots;

void FillSlots(PlayerLoopCallbacks& frame) {
    s_Slots.Fill(frame.updateChangedRenderers, [] { GetRendererScene().NotifyInvisible(); });
    s_Slots.Fill(frame.updateMovedRenderers, RenderManager::UpdateAllRenderers);
    s_Slots.Fill(frame.renderOffscreenCameras, [] { GetRenderManager().RenderOffscreenCameras(); });
    s_Slots.Fill(frame.renderOnscreenCameras, [] { GetRenderManager().RenderCameras(); });
    s_Slots.Fill(frame.releaseIntermediateRenderers, [] { GetRendererScene().ClearIntermediateRenderers(); });
    s_Slots.Fill(frame.stopDrawingInto, StopDrawingInto);
    s_Slots.Fill(installedModule<ICameras>, &s_Module);
    s_Slots.Fill(gRenderingSizeListener, [](int width, int height) {
        GetRenderManager().SetWindowRect({0, 0, float(width), float(height)});
    });
    s_Slots.Fill(QualitySettings::listeners.setLevelOfDetail,
                 [](float bias, int maximumLevel) { GetLODGroupManager().SetQuality(bias, maximumLevel); });
}

// Not an init callback: the window has its size, and the quality level is applied, before those run.
void Install() {
    CreateRenderManager();
    CreateRendererScene();
    CreateLODGroupManager();
    CreateMeshIntermediateRendererPools();
    RegisterRendererAnimationBindings();
    FillSlots(gPlayerLoopCallbacks);
}

void Uninstall() {
    s_Slots.Clear();
    UnregisterRendererAnimationBindings();
    BuiltinMaterial::ForgetAll();
    DestroyFlareManager();
    DestroyGUIElementRegistry();
    Renderer::CleanupClass();
    DestroyRendererScene();
    DestroyMeshIntermediateRendererPools();
    DestroyLODGroupManager();
    DestroyRenderManager();
}
} // namespace

void RegisterCameras() {
    AddClassRegistrationCallbacks(GraphicsSettings::kClassID, ClassRegistry::AddClass<GraphicsSettings>, nullptr,
                                  nullptr, Uninstall);
    ClassRegistry::AddClass<Camera>();
    ClassRegistry::AddClass<Skybox>();
    ClassRegistry::AddClass<Flare>();
    ClassRegistry::AddClass<FlareLayer>();
    ClassRegistry::AddClass<HaloManager>();
    ClassRegistry::AddClass<GUILayer>();
    ClassRegistry::AddAbstractClass<GUIElement>();
    ClassRegistry::AddAbstractClass<Renderer>();
    ClassRegistry::AddClass<SceneSettings>();
    ClassRegistry::AddClass<OcclusionPortal>();
    RegisterFormerFieldName("Camera", "is ortho graphic", "orthographic");

    AddClassMessageHandler<Camera, &Camera::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<FlareLayer, &FlareLayer::OnDidAddComponent>(kOnDidAddComponent);
    AddClassMessageHandler<Renderer, &Renderer::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<Renderer, &Renderer::LayerChanged>(kOnLayersChanged);

    Install();
    RegisterLighting();
}
