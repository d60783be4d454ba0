#include "Runtime/Terrain/Trees/TreeImposterRenderer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Loops/PassFilter.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Scene/DrawMesh.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/VegetationMath.h"
#include "Runtime/Textures/RenderTexture.h"
#include <bit>
#include <numbers>

namespace {
constexpr int kTextureHeight = 256, kMaxTextureWidth = 2048;
constexpr int kStableFramesForMipMaps = 16;
constexpr float kDegreesPerRadian = 57.295776f;
constexpr float kLeastVisibleTurn = 0.1f / kDegreesPerRadian;

bool HasTurned(float from, float to) {
    return !(std::abs(std::remainder(to - from, 2 * std::numbers::pi_v<float>)) < kLeastVisibleTurn);
}

/// The width of a prototype's image relative to its height: at most 1, and 1 for a mesh without a size.
float GetImageAspect(const TreePrototypeData& prototype) {
    return prototype.aspect > 0 ? std::min(prototype.aspect, 1.f) : 1;
}

RenderTexture* CreateImposterTexture(int width, bool hasMipMaps) {
    auto* texture = CreateObjectAsleep<RenderTexture>();
    texture->SetHideFlags(kHideAndDontSave);
    texture->SetName("Tree Imposter Texture");
    texture->SetWidth(width);
    texture->SetHeight(kTextureHeight);
    texture->SetColorFormat(kRTFormatRGBA8);
    texture->SetDepthFormat(kDepthFormat16);
    texture->SetMipMap(hasMipMaps);
    texture->SetMipMapBias(-1);
    texture->SetSRGBReadWrite(false);
    texture->AwakeAfterLoad(kAwakeCreated);
    return texture;
}

Camera& CreateImposterCamera() {
    GameObject* object = NewGameObjectWithHideFlags("Imposter Camera", false, kHideAndDontSave, {"Camera"});
    Camera& camera = *object->FindComponent<Camera>();
    camera.SetEnabled(false);
    camera.SetBackgroundColor({0.2f, 0.2f, 0.2f, 0});
    camera.SetOrthographic(true);
    camera.SetCullingMask(0);
    object->SetActive(true);
    return camera;
}
} // namespace

TreeImposterRenderer::TreeImposterRenderer(const TreeDatabase& database)
    : m_Database(database),
      m_IsSupported(RenderTexturesAvailable()) {
    if (!m_IsSupported) return;
    const int width = LayOutRectangles();
    m_PlainTexture.Reset(CreateImposterTexture(width, false));
    m_MipMappedTexture.Reset(CreateImposterTexture(width, true));
    Camera& camera = CreateImposterCamera();
    m_Camera = &camera;
    UseMipMaps(camera, true);
}

TreeImposterRenderer::~TreeImposterRenderer() {
    if (Camera* camera = m_Camera) DestroyObjectChecked(camera->GetGameObject());
}

/// Returns the texture's width: the power of two that is nearest to the images' total width.
int TreeImposterRenderer::LayOutRectangles() {
    float wanted = 0;
    for (const TreePrototypeData& prototype : m_Database.GetPrototypeData())
        wanted += kTextureHeight * GetImageAspect(prototype) + 1;
    const unsigned pixels = unsigned(std::min(FloatToInt(wanted + 0.5f), kMaxTextureWidth));
    const unsigned above = std::bit_ceil(pixels), below = above / 2;
    const int width = int(pixels - below < above - pixels ? below : above);

    const float texel = 1 / float(width);
    float left = 0;
    for (const TreePrototypeData& prototype : m_Database.GetPrototypeData()) {
        const float share = kTextureHeight * GetImageAspect(prototype) / wanted;
        m_Rectangles.push_back({left + texel, 0, share - 2 * texel, 1});
        left += share;
    }
    return width;
}

RenderTexture* TreeImposterRenderer::GetTexture() const {
    return (m_UsesMipMaps ? m_MipMappedTexture : m_PlainTexture).Get();
}

void TreeImposterRenderer::UseMipMaps(Camera& camera, bool use) {
    m_UsesMipMaps = use;
    camera.SetTargetTexture(GetTexture());
}

bool TreeImposterRenderer::Update(const Camera& viewer) {
    Camera* camera = m_Camera;
    if (!camera || !m_PlainTexture.Get() || !m_MipMappedTexture.Get()) return false;
    if (GfxDevice& device = GetGfxDevice(); !device.IsInsideFrame()) device.BeginFrame();

    const bool usedMipMaps = m_UsesMipMaps;
    const Vector3f angles = QuaternionToEuler(viewer.GetGameObject()->GetTransform()->GetRotation());
    if (m_StableFrames >= kStableFramesForMipMaps && !m_UsesMipMaps)
        UseMipMaps(*camera, true);
    else if (GetTexture()->IsCreated() && m_Pitch != kNever) {
        if (!HasTurned(m_Pitch, angles.x) && !HasTurned(m_Yaw, angles.y)) {
            m_StableFrames = std::min(m_StableFrames + 1, kStableFramesForMipMaps);
            return false;
        }
        m_StableFrames = 0;
        UseMipMaps(*camera, false);
    }
    m_Pitch = angles.x;
    m_Yaw = angles.y;
    Paint(*camera);
    return m_UsesMipMaps != usedMipMaps;
}

void TreeImposterRenderer::Paint(Camera& camera) {
    camera.GetGameObject()->GetTransform()->SetLocalEulerAngles(Vector3f{m_Pitch, m_Yaw, 0} * kDegreesPerRadian);
    m_CameraToWorld = camera.GetCameraToWorldMatrix();

    Camera* previous = GetRenderManager().GetCurrentCamera();
    camera.SetNormalizedViewportRect({0, 0, 1, 1});
    camera.SetClearFlags(Camera::kClearSolidColor);
    camera.StandaloneSetup();
    camera.Clear();
    camera.SetClearFlags(Camera::kClearNothing);
    GetRenderSettings().SetupAmbient();
    for (size_t i = 0; i < m_Rectangles.size(); ++i)
        PaintPrototype(camera, m_Database.GetPrototypeData()[i], m_Rectangles[i]);

    GetRenderManager().SetCurrentCamera(previous);
    if (previous)
        previous->StandaloneSetup();
    else
        RenderTexture::SetActive(nullptr);
}

void TreeImposterRenderer::PaintPrototype(Camera& camera, const TreePrototypeData& prototype, const Rectf& rectangle) {
    Mesh* mesh = prototype.mesh;
    if (!mesh || prototype.parts.empty()) return;
    Transform& transform = *camera.GetGameObject()->GetTransform();
    const Vector3f middle = {0, prototype.top - prototype.height / 2, 0};
    const float reach = prototype.height + prototype.width;
    transform.SetPosition(middle + transform.TransformDirection({0, 0, -2 * reach}));
    camera.SetNear(reach);
    camera.SetFar(3 * reach);
    camera.SetNormalizedViewportRect(rectangle);
    camera.SetAspect(GetImageAspect(prototype));
    camera.SetOrthographicSize(std::max(prototype.width, prototype.height) / 2);
    camera.StandaloneSetup();

    for (size_t subMesh = 0; subMesh < prototype.parts.size(); ++subMesh) {
        Material* material = prototype.parts[subMesh].billboardMaterial.Get();
        for (int pass = 0; material && pass < material->GetPassCount(); ++pass) {
            if (!PassAllowedByQuality(pass, *material)) continue;
            if (const VertexChannelBindings* channels = material->SetPass(pass))
                DrawMeshAt(*channels, *mesh, {}, {}, int(subMesh));
        }
    }
}

TreeImposterRenderer::AngleFactors TreeImposterRenderer::GetAngleFactors() const {
    constexpr float kOffsetBegins = 40, kStraightDown = 90, kLeastOffset = 0.1f;
    float degrees = m_Pitch * kDegreesPerRadian;
    if (degrees > kStraightDown) degrees -= 360;
    const float steepness = (std::abs(degrees) - kOffsetBegins) / (kStraightDown - kOffsetBegins);
    return {1 - std::cos(degrees / kDegreesPerRadian), std::max(EaseInAndOut(steepness), kLeastOffset)};
}
