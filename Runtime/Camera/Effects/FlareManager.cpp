#include "Runtime/Camera/Effects/FlareManager.h"
#include "Runtime/Camera/BuiltinMaterial.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/ColoredVertex.h"
#include "Runtime/Camera/Effects/Flare.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/Geometry/DynamicVBO.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Modules/IRaycast.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture.h"

static constinit BuiltinMaterial s_FlareMaterial("Hidden/Internal-Flare");
static constinit StaticPropertyName s_FlareTexture("_FlareTexture");
static constinit FlareManager* s_Manager;

FlareManager& GetFlareManager() {
    if (!s_Manager) s_Manager = new FlareManager;
    return *s_Manager;
}
void DestroyFlareManager() { delete std::exchange(s_Manager, nullptr); }

int FlareManager::AddFlare() {
    const auto index = size_t(std::ranges::find(m_Flares, false, &FlareEntry::used) - m_Flares.begin());
    m_Flares.resize(std::max(m_Flares.size(), index + 1));
    m_Flares[index] = {};
    for (Viewer& viewer : m_Viewers) {
        viewer.visibility.resize(m_Flares.size());
        viewer.visibility[index] = 0;
    }
    return int(index);
}

void FlareManager::AddCamera(InstanceID camera) {
    RemoveCamera(camera);
    m_Viewers.push_back({camera, Vector<float>(m_Flares.size(), 0.f)});
}

void FlareManager::RemoveCamera(InstanceID camera) {
    std::erase_if(m_Viewers, [=](const Viewer& viewer) { return viewer.camera == camera; });
}

static bool IsInSight(const Camera& camera, const FlareEntry& entry) {
    constexpr float kDirectionalRayLength = 10000;
    const Vector3f eye = camera.GetPosition();
    const Vector3f point = camera.WorldToViewportPoint(entry.directional ? eye + entry.position : entry.position);
    if (!entry.directional && !(point.z < camera.GetFar())) return false;
    if (!(point.x > 0 && point.x < 1 && point.y > 0 && point.y < 1)) return false;

    IRaycast* physics = GetIRaycast();
    const Vector3f way = entry.directional ? -entry.position : entry.position - eye;
    const float length = Magnitude(way);
    RaycastInstanceHit hit;
    if (!physics || !(length > 0)) return true;
    const float distance = entry.directional ? kDirectionalRayLength : length;
    return !physics->Raycast({eye, way / length}, ~entry.ignoreLayers, hit, distance);
}

void FlareManager::Update(const Camera& camera, Viewer& viewer) const {
    for (size_t i = 0; i < m_Flares.size(); ++i) {
        const FlareEntry& entry = m_Flares[i];
        if (!entry.used || !(entry.layers & ~entry.ignoreLayers)) continue;
        const float step = entry.fadeSpeed * GetTimeManager().GetDeltaTime();
        float& visibility = viewer.visibility[i];
        visibility = std::clamp(visibility + (IsInSight(camera, entry) ? step : -step / 2), 0.f, 1.f);
    }
}

/// The unit vector from the centre of the screen towards the flare.
static Vector2f GetScreenDirection(const Vector3f& viewPosition) {
    constexpr float kSmallestSquaredLength = 1e-5f;
    const Vector2f offset = {viewPosition.x, viewPosition.y};
    return SqrMagnitude(offset) > kSmallestSquaredLength ? offset / Magnitude(offset) : Vector2f{1, 0};
}

static ColorRGBA32 GetElementColor(const FlareElement& element, const ColorRGBAf& lightColor, float fade) {
    if (!element.useLightColor) return ColorRGBA32::FromColorRGBAf(element.color * fade);
    return ColorRGBA32::FromColorRGBAf(element.color * lightColor * (element.fade ? fade : 1));
}

static void DrawFlare(const Flare& flare, const Texture& texture, const Vector3f& viewPosition,
                      const ColorRGBAf& lightColor, float fade, const VertexChannelBindings& channels) {
    constexpr float kSizeUnit = 0.01f, kDiagonal = 1.4f;
    if (flare.useFog) fade *= 1 - GetRenderSettings().CalcFogFactor(viewPosition.z);
    const Vector2f direction = GetScreenDirection(viewPosition), halfTexel = texture.GetTexelSize() * 0.5f;

    DynamicVBO& buffer = GetGfxDevice().GetDynamicVBO();
    const auto vertexCount = uint32_t(4 * flare.elements.size());
    void* memory;
    uint16_t* noIndices;
    if (!vertexCount ||
        !buffer.GetChunk(ColoredVertex::kChannels, vertexCount, 0, DynamicVBO::kChunkQuads, memory, noIndices))
        return;
    auto* vertex = static_cast<ColoredVertex*>(memory);
    for (const FlareElement& element : flare.elements) {
        const float halfSize = element.size * viewPosition.z * kSizeUnit * (element.zoom ? fade : 1);
        const auto [a, b] = element.rotate ? direction * (kDiagonal * halfSize) : Vector2f{halfSize, halfSize};
        const float x = (1 - element.position) * viewPosition.x, y = (1 - element.position) * viewPosition.y;
        const ColorRGBA32 color = GetElementColor(element, lightColor, fade);
        const Rectf cell = flare.GetCell(element.imageIndex, halfTexel);
        const float left = cell.x, right = cell.x + cell.width, top = 1 - cell.y, bottom = top - cell.height;
        *vertex++ = {{x - a, y - b, viewPosition.z}, color, {right, top}};
        *vertex++ = {{x + b, y - a, viewPosition.z}, color, {left, top}};
        *vertex++ = {{x + a, y + b, viewPosition.z}, color, {left, bottom}};
        *vertex++ = {{x - b, y + a, viewPosition.z}, color, {right, bottom}};
    }
    buffer.ReleaseChunk(vertexCount, 0);
    buffer.DrawChunk(channels);
}

void FlareManager::RenderFlares() {
    const Camera* camera = GetRenderManager().GetCurrentCamera();
    if (!camera || m_Flares.empty()) return;
    const auto viewer = std::ranges::find(m_Viewers, camera->GetInstanceID(), &Viewer::camera);
    Material* material = s_FlareMaterial.Get();
    if (!material || viewer == m_Viewers.end()) return;
    Update(*camera, *viewer);

    DeviceMVPMatricesState matrices;
    GetGfxDevice().SetViewMatrix({});
    const Matrix4x4f& worldToCamera = camera->GetWorldToCameraMatrix();
    const Texture* boundTexture = nullptr;
    const VertexChannelBindings* channels = nullptr;
    for (size_t i = 0; i < m_Flares.size(); ++i) {
        const FlareEntry& entry = m_Flares[i];
        const Flare* flare = entry.used && viewer->visibility[i] > 0 ? entry.flare.Deref() : nullptr;
        Texture* texture = flare ? flare->flareTexture.Deref() : nullptr;
        if (!texture) continue;
        if (std::exchange(boundTexture, texture) != texture) {
            ShadeWork::GetGlobalPropertySheet().SetTexture(s_FlareTexture, texture);
            channels = material->SetPass(0);
        }
        const Vector3f position = entry.directional
                                      ? worldToCamera.TransformVector(entry.position * (-2 * camera->GetNear()))
                                      : worldToCamera.TransformPoint(entry.position);
        if (channels)
            DrawFlare(*flare, *texture, position, entry.color, viewer->visibility[i] * entry.brightness, *channels);
    }
}
