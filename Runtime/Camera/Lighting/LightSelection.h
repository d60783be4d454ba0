#pragma once
#include "Runtime/Camera/Lighting/ActiveLights.h"
#include "Runtime/Camera/Lighting/SphericalHarmonics.h"

struct ProbeMesh;
struct VisibleNode;

/// How one object is lit. Its lights are ranked by importance and dealt out from the top: one main directional light
/// for the base pass, pixel lights with an additive pass each, four vertex lights, and the rest folded into spherical
/// harmonics. The last light of a kind fades into the next kind as its rank gets close, so that nothing pops.
struct ForwardLightSelection {
    static constexpr int kMaxVertexLights = 4, kMaxFixedFunctionLights = 8;

    SphericalHarmonics sh; // includes the ambient light and the light probes
    const ActiveLight* mainLight = nullptr;
    int pixelLightCount = 0, vertexLightCount = 0;
    float lastPixelLightFade = 1, vertexLightFade = 1; // how much the last light of each kind gives, 0 to 1
    bool repeatsLastPixelLight = false;                // as the first vertex light, with what it loses by its fade
    uint32_t firstLight = 0; // in its buffer: the pixel lights, then the vertex lights, each by falling importance
};

/// What is the same for all objects of a render loop.
struct LightSelectionSettings {
    const ActiveLights& activeLights;
    int pixelLightLimit = 0; // important lights are taken beyond it
    Vector3f ambient;        // in the active colour space
    bool dualLightmaps = false;
    bool isDeferred = false; // the objects stand among those of the deferred loop
    const ProbeMesh* probes = nullptr;
};

/// Makes and holds the selections of one render loop. They are named by index; a run of objects that are lit alike
/// shares one. Clearing keeps the memory.
class LightSelectionBuffer {
public:
    using Index = uint32_t;
    using Lights = std::span<const ActiveLight* const>;

    static constexpr Index kNoLights = 0; // a selection without any light, not even ambient light

    void Clear();
    /// lightIndices: the active lights that reach the object, in their order.
    Index SelectForwardLights(const LightSelectionSettings& settings, std::span<const int> lightIndices,
                              const VisibleNode& node, bool allowPixelLights);
    /// For fixed-function lighting: only vertex lights, as many as the device has.
    Index SelectVertexLitLights(const ActiveLights& activeLights, std::span<const int> lightIndices,
                                const VisibleNode& node);

    const ForwardLightSelection& operator[](Index index) const { return m_Selections[index]; }
    Lights GetPixelLights(const ForwardLightSelection& selection) const {
        return Lights(m_Lights).subspan(selection.firstLight, size_t(selection.pixelLightCount));
    }
    Lights GetVertexLights(const ForwardLightSelection& selection) const {
        return Lights(m_Lights).subspan(selection.firstLight + size_t(selection.pixelLightCount),
                                        size_t(selection.vertexLightCount));
    }
    bool AreLitAlike(Index a, Index b) const { return a == b || AreLitAlike(m_Selections[a], m_Selections[b]); }

private:
    struct RankedLight {
        const ActiveLight* light;
        float importance;
    };
    /// An object that only directional lights reach. Those light all such objects alike, wherever they are.
    struct SunlitObject {
        int layer = -1, lightmapIndex = -1;
        bool allowPixelLights = false;
        std::span<const int> lightIndices = {};

        bool operator==(const SunlitObject& b) const {
            return layer == b.layer && lightmapIndex == b.lightmapIndex && allowPixelLights == b.allowPixelLights &&
                   std::ranges::equal(lightIndices, b.lightIndices);
        }
    };
    class Dealer;
    void SortLightsByImportance(const ActiveLights& activeLights, std::span<const int> lightIndices,
                                const Vector3f& position, bool onScreenOnly);
    bool AreLitAlike(const ForwardLightSelection& a, const ForwardLightSelection& b) const;
    ForwardLightSelection& BeginSelection();
    Index EndSelection();

    Vector<ForwardLightSelection, MemLabel::Renderer> m_Selections;
    Vector<const ActiveLight*, MemLabel::Renderer> m_Lights;
    Vector<RankedLight, MemLabel::Renderer> m_Ranking; // the current object's lights, by falling importance
    SunlitObject m_LastSunlit;                         // the last selection's object, if no local light reached it
};
