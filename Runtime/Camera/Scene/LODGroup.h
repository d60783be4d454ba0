#pragma once
#include "Runtime/Camera/Scene/LODGroupManager.h"

class Renderer;

/// Renderers that stand for one object at different distances, and their record in the LODGroupManager. Whoever owns it
/// fills that record. A renderer is in one group at most, on any of its levels.
class LODGroup {
public:
    LODGroup() : m_Index(GetLODGroupManager().AddGroup()) {}
    ~LODGroup();
    LODGroup(const LODGroup&) = delete;

    int GetIndex() const { return m_Index; }
    LODGroupData& GetData() const { return GetLODGroupManager().GetGroup(m_Index); }

    void AddRenderer(Renderer& renderer, int level);
    void RemoveRendererFromLODGroup(Renderer& renderer);
    uint8_t GetLODMaskForRenderer(const Renderer& renderer) const; // a bit for each level that it is on

private:
    struct Member {
        Renderer* renderer;
        uint8_t levels;
    };
    const int m_Index;
    Vector<Member, MemLabel::Renderer> m_Members;
};
