#include "Runtime/Camera/Lighting/LightSelection.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Camera/Scene/VisibleNode.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include <cstring>
#include <optional>

namespace {
constexpr float kRenderModeBias = 1000; // beyond any brightness: the render mode decides first

float ComputeImportance(const ActiveLight& active, const Vector3f& position) {
    const Light& light = *active.light;
    const float importance = active.type == kLightDirectional
                                 ? light.GetDirectionalImportance()
                                 : light.GetBrightness() * light.AttenuationAtSquaredDistance(
                                                               SqrMagnitude(light.GetWorldPosition() - position));
    if (active.renderMode == kRenderModeImportant) return importance + kRenderModeBias;
    return active.renderMode == kRenderModeNotImportant ? importance - kRenderModeBias : importance;
}

/// 1 within half of a spot light's angle, 0 beside its cone: as at the vertices of an object.
float GetSpotCone(const Light& light, const Vector3f& toLight) {
    const float outer = 1 / light.GetInvCosHalfSpotAngle(), inner = std::sqrt((1 + outer) / 2);
    return std::clamp((-Dot(toLight, light.GetForward()) - outer) / (inner - outer), 0.f, 1.f);
}

/// Adds the light as a directional one, which shines from the light's position to the object's centre.
void AddLightToSH(const VisibleNode& node, const Light& light, SphericalHarmonics& sh, float weight) {
    Vector3f direction = -light.GetForward();
    float intensity = light.GetIntensity();
    if (light.GetType() != kLightDirectional) {
        const Vector3f toLight = light.GetWorldPosition() - node.worldAABB.center;
        const float distance = Magnitude(toLight);
        direction = distance < 1e-5f ? Vector3f() : toLight / distance;
        // A small light must not flood a large object that it happens to be near the centre of.
        const float sqrObjectSize = SqrMagnitude(node.localAABB.extent / node.inverseScale);
        const float sqrRange = light.GetRange() * light.GetRange();
        if (sqrObjectSize > sqrRange) intensity *= sqrRange / sqrObjectSize;
        intensity *= light.AttenuationAtSquaredDistance(std::max(sqrObjectSize, SqrMagnitude(toLight)));
        if (light.GetType() == kLightSpot) intensity *= GetSpotCone(light, direction);
    }
    const ColorRGBAf color = GammaToActiveColorSpace(light.GetColor());
    sh.AddDirectionalLight(direction, Vector3f{color.r, color.g, color.b} * (kVertexLightScale * weight * intensity));
}

/// The camera's main light stays an object's even where its lightmap holds that light: it still casts shadows there.
/// The deferred loop adds no such shadows to its single lightmaps, so grass takes none there either.
const ActiveLight* GetMainLightCandidate(const LightSelectionSettings& settings, const BaseRenderer& renderer,
                                         bool usesProbes) {
    if (!settings.activeLights.hasMainLight) return nullptr;
    const ActiveLight& light = settings.activeLights.lights[0];
    const bool showsOnlyBakedLight = usesProbes || (settings.isDeferred && renderer.IsLightmapped());
    const bool isBaked = showsOnlyBakedLight && !settings.dualLightmaps && light.lightmapMode == kLightmappingAuto;
    const bool lightsLayer = light.cullingMask >> (renderer.GetLayer() & 31) & 1;
    return lightsLayer && !light.hasCookie && !isBaked ? &light : nullptr;
}
} // namespace

/// Deals one object's ranked lights out to the kinds of lighting.
class LightSelectionBuffer::Dealer {
public:
    Dealer(LightSelectionBuffer& buffer, ForwardLightSelection& selection, const VisibleNode& node)
        : m_Buffer(buffer),
          m_Selection(selection),
          m_Node(node),
          m_IsLightmapped(node.renderer->IsLightmapped()),
          m_ShowsLightmap(m_IsLightmapped && GetLightmapSettings().FindLightmapTextures(node.renderer->lightmapIndex)) {
    }

    void Deal(const LightSelectionSettings& settings, bool allowPixelLights) {
        for (int rank = 0; rank < int(m_Buffer.m_Ranking.size()); ++rank) {
            const ActiveLight& light = GetLight(rank);
            // A custom shader's base pass may show only the lightmap: what is not in it rather has a pass of its own.
            const bool isBesideLightmap = m_ShowsLightmap && light.lightmapMode == kLightmappingRealtimeOnly;
            if (!isBesideLightmap && TakeAsMainLight(light)) continue;
            if (allowPixelLights && TakeAsPixelLight(light, rank, settings.pixelLightLimit)) continue;
            if (isBesideLightmap && TakeAsMainLight(light)) continue;
            if (!m_IsLightmapped) TakeAsVertexOrSHLight(light, rank);
        }
        FadeLastPixelLight();
        const std::span<const int> vertexRanks(m_VertexRanks, size_t(m_Selection.vertexLightCount));
        if (!vertexRanks.empty()) m_Selection.vertexLightFade = ComputeFade(vertexRanks.back(), true).value_or(1);
        for (int rank : vertexRanks) m_Buffer.m_Lights.push_back(&GetLight(rank));
    }

private:
    static constexpr int kMaxVertexLights = ForwardLightSelection::kMaxVertexLights;

    const ActiveLight& GetLight(int rank) const { return *m_Buffer.m_Ranking[size_t(rank)].light; }

    bool TakeAsMainLight(const ActiveLight& light) {
        if (m_Selection.mainLight) return &light == m_Selection.mainLight;
        if (light.type != kLightDirectional || light.renderMode == kRenderModeNotImportant || light.hasCookie)
            return false;
        m_Selection.mainLight = &light;
        return true;
    }

    bool TakeAsPixelLight(const ActiveLight& light, int rank, int limit) {
        const bool isImportant = light.renderMode == kRenderModeImportant;
        if (!isImportant && !(light.renderMode == kRenderModeAuto && m_Selection.pixelLightCount < limit)) return false;
        if (m_Selection.mainLight == &light) m_Selection.mainLight = nullptr; // happens to lightmapped objects
        m_Buffer.m_Lights.push_back(&light);
        if (++m_Selection.pixelLightCount == limit && !isImportant) m_LastPixelRank = rank;
        return true;
    }

    void TakeAsVertexOrSHLight(const ActiveLight& light, int rank) {
        if (light.type == kLightDirectional || m_Selection.vertexLightCount == kMaxVertexLights)
            AddLightToSH(m_Node, *light.light, m_Selection.sh, 1);
        else
            m_VertexRanks[m_Selection.vertexLightCount++] = rank;
    }

    /// The importance of the next light in that direction that could take the place of this one.
    std::optional<float> FindRival(int rank, int step, bool isVertexLight) const {
        for (int other = rank + step; other >= 0 && other < int(m_Buffer.m_Ranking.size()); other += step) {
            const ActiveLight& light = GetLight(other);
            if (&light == m_Selection.mainLight || (isVertexLight && light.type == kLightDirectional)) continue;
            return m_Buffer.m_Ranking[size_t(other)].importance;
        }
        return {};
    }

    /// Where a light stands between its rivals: 0 when the next is about to overtake it. None without one on either
    /// side, and across a change of render mode.
    std::optional<float> ComputeFade(int rank, bool isVertexLight) const {
        const std::optional<float> above = FindRival(rank, -1, isVertexLight),
                                   below = FindRival(rank, 1, isVertexLight);
        if (!above || !below || !(*above - *below < kRenderModeBias)) return {};
        const float importance = m_Buffer.m_Ranking[size_t(rank)].importance;
        return std::clamp((importance - *below) / (*above - *below + 0.001f), 0.f, 1.f);
    }

    /// What the last pixel light loses, it gives as the first vertex light. That may push the fourth one out.
    void FadeLastPixelLight() {
        if (m_LastPixelRank < 0) return;
        const std::optional<float> fade = ComputeFade(m_LastPixelRank, false);
        if (!fade) return;
        m_Selection.lastPixelLightFade = *fade;
        if (m_IsLightmapped) return;
        const ActiveLight& light = GetLight(m_LastPixelRank);
        if (light.type == kLightDirectional) return AddLightToSH(m_Node, *light.light, m_Selection.sh, 1 - *fade);
        std::shift_right(m_VertexRanks, m_VertexRanks + kMaxVertexLights, 1);
        m_VertexRanks[0] = m_LastPixelRank;
        m_Selection.repeatsLastPixelLight = true;
        m_Selection.vertexLightCount = std::min(m_Selection.vertexLightCount + 1, kMaxVertexLights);
    }

    LightSelectionBuffer& m_Buffer;
    ForwardLightSelection& m_Selection;
    const VisibleNode& m_Node;
    const bool m_IsLightmapped;
    const bool m_ShowsLightmap; // false if its lightmap is missing: the base pass then draws the main light
    int m_VertexRanks[kMaxVertexLights] = {}; // not consecutive, as the main light has a rank too
    int m_LastPixelRank = -1;                 // rank of the light that filled the pixel light limit
};

void LightSelectionBuffer::Clear() {
    m_Selections.assign(1, {}); // kNoLights
    m_Lights.clear();
    m_LastSunlit = {};
}

// An insertion sort: the lists are short, and equally important lights keep their order.
void LightSelectionBuffer::SortLightsByImportance(const ActiveLights& activeLights, std::span<const int> lightIndices,
                                                  const Vector3f& position, bool onScreenOnly) {
    m_Ranking.clear();
    for (int index : lightIndices) {
        const ActiveLight& light = activeLights.lights[size_t(index)];
        if (onScreenOnly && light.offScreen) break;
        const RankedLight ranked{&light, ComputeImportance(light, position)};
        size_t place = m_Ranking.size();
        m_Ranking.push_back(ranked);
        for (; place && m_Ranking[place - 1].importance < ranked.importance; --place)
            m_Ranking[place] = m_Ranking[place - 1];
        m_Ranking[place] = ranked;
    }
}

LightSelectionBuffer::Index LightSelectionBuffer::SelectForwardLights(const LightSelectionSettings& settings,
                                                                      std::span<const int> lightIndices,
                                                                      const VisibleNode& node, bool allowPixelLights) {
    const BaseRenderer& renderer = *node.renderer;
    Renderer* probeUser = settings.probes ? AsLightProbeUser(*node.renderer) : nullptr;
    const bool isSunlit =
        !probeUser && (lightIndices.empty() || size_t(lightIndices.back()) < settings.activeLights.numDirLights);
    const SunlitObject object = {renderer.GetLayer(), renderer.lightmapIndex, allowPixelLights, lightIndices};
    if (isSunlit && object == m_LastSunlit) return Index(m_Selections.size() - 1);

    SortLightsByImportance(settings.activeLights, lightIndices, node.worldAABB.center, true);
    ForwardLightSelection& selection = BeginSelection();
    selection.mainLight = GetMainLightCandidate(settings, renderer, probeUser);
    selection.sh.AddAmbientLight(settings.ambient);
    Dealer(*this, selection, node).Deal(settings, allowPixelLights);
    if (probeUser) {
        const Vector3f anchor = probeUser->GetLightProbeAnchorPosition(node.worldAABB.center);
        selection.sh.AddScaled(InterpolateLightProbes(*settings.probes, anchor, probeUser->lightProbeTetrahedronHint),
                               1);
    }
    if (isSunlit) m_LastSunlit = object;
    return EndSelection();
}

LightSelectionBuffer::Index LightSelectionBuffer::SelectVertexLitLights(const ActiveLights& activeLights,
                                                                        std::span<const int> lightIndices,
                                                                        const VisibleNode& node) {
    SortLightsByImportance(activeLights, lightIndices, node.worldAABB.center, false);
    ForwardLightSelection& selection = BeginSelection();
    selection.vertexLightCount =
        std::min({ForwardLightSelection::kMaxFixedFunctionLights, gGraphicsCaps.maxLights, int(m_Ranking.size())});
    for (int rank = 0; rank < selection.vertexLightCount; ++rank) m_Lights.push_back(m_Ranking[size_t(rank)].light);
    return EndSelection();
}

ForwardLightSelection& LightSelectionBuffer::BeginSelection() {
    m_LastSunlit = {};
    ForwardLightSelection& selection = m_Selections.emplace_back();
    selection.firstLight = uint32_t(m_Lights.size());
    return selection;
}

LightSelectionBuffer::Index LightSelectionBuffer::EndSelection() {
    const Index index = Index(m_Selections.size() - 1);
    if (index == 0 || !AreLitAlike(index - 1, index)) return index;
    m_Lights.resize(m_Selections.back().firstLight);
    m_Selections.pop_back();
    return index - 1;
}

bool LightSelectionBuffer::AreLitAlike(const ForwardLightSelection& a, const ForwardLightSelection& b) const {
    constexpr float kFadeTolerance = 1e-6f;
    return a.mainLight == b.mainLight && std::ranges::equal(GetPixelLights(a), GetPixelLights(b)) &&
           std::ranges::equal(GetVertexLights(a), GetVertexLights(b)) &&
           std::abs(a.lastPixelLightFade - b.lastPixelLightFade) < kFadeTolerance &&
           std::abs(a.vertexLightFade - b.vertexLightFade) < kFadeTolerance && !std::memcmp(&a.sh, &b.sh, sizeof a.sh);
}
