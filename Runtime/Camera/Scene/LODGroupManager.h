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
    float sqrCullDistance = 0;              // beyond it nothing shows
    float lodDistances[kMaxLODLevels] = {}; // level i is used below distance i
    int lodCount = 0;
    float fadeLength = 0;  // of the cross-fade band before a switch; 0 switches at once
    int forcedLODMask = 0; // shown whatever the distance, unless 0
};

/// Chooses, for each camera, the visible detail levels of all LOD groups.
class LODGroupManager : public Labeled<MemLabel::Manager> {
public:
    LODGroupManager() : m_Groups(1) {} // index 0 stands for "no group"

    int AddGroup(); // its index, which stays
    LODGroupData& GetGroup(int index) { return m_Groups[size_t(index)]; }
    size_t GetGroupCount() const { return m_Groups.size(); }
    void SetQuality(float lodBias, int maximumLODLevel);

    /// Writes for each group a bit for every level that is shown, and how much of the first of them (0 to 1).
    void SelectLODs(const SceneCullingParameters& parameters, std::span<uint8_t> masks, std::span<float> fades) const;

private:
    Vector<LODGroupData, MemLabel::DynamicArray> m_Groups;
    float m_LODBias = 1;
    int m_MaximumLODLevel = 0; // the most detailed that may be shown
};

LODGroupManager& GetLODGroupManager();
void CreateLODGroupManager();
void DestroyLODGroupManager();

/// For each object that a render loop draws: "ulmar_Scale" and the keyword "ENABLE_LOD_FADE".
void SetLODFadeKeyword(GfxDevice& device, float fade, float inverseScale);
