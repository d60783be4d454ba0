#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector3.h"

class GfxDevice;
struct SceneCullingParameters;

constexpr int kMaxLODLevels = 8;

/// When a group shows which level. Distances are scaled: world distance times the camera's 2 tan(fov / 2), over the
/// LOD bias.
struct LODGroupData {
    Vector3f referencePoint;                // world space
    float sqrCullDistance = 0;              // beyond it, no level is shown
    float lodDistances[kMaxLODLevels] = {}; // level i is used below distance i
    int lodCount = 0;
    float fadeLength = 0;  // length of the band before a switch in which both levels show; 0 for none
    int forcedLODMask = 0; // if not 0, these levels are shown at any distance
};

/// Chooses, for each camera, the visible detail levels of all LOD groups.
class LODGroupManager : public Labeled<MemLabel::Manager> {
public:
    LODGroupManager() : m_Groups(1) {} // index 0 stands for "no group"

    int AddGroup(); // returns its index, which never changes
    LODGroupData& GetGroup(int index) { return m_Groups[size_t(index)]; }
    size_t GetGroupCount() const { return m_Groups.size(); }
    void SetQuality(float lodBias, int maximumLODLevel);

    /// Writes for each group a bit for every level that is shown, and how much of the first of them (0 to 1).
    void SelectLODs(const SceneCullingParameters& parameters, std::span<uint8_t> masks, std::span<float> fades) const;

private:
    Vector<LODGroupData, MemLabel::DynamicArray> m_Groups;
    float m_LODBias = 1;
    int m_MaximumLODLevel = 0; // the most detailed level that may be shown
};

LODGroupManager& GetLODGroupManager();
void CreateLODGroupManager();
void DestroyLODGroupManager();

/// Sets "ulmar_Scale" and the keyword "ENABLE_LOD_FADE" for the next object that a render loop draws.
void SetLODFadeKeyword(GfxDevice& device, float fade, float inverseScale);
