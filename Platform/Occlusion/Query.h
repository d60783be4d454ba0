#pragma once
#include "Platform/Occlusion/Camera.h"
#include "Platform/Occlusion/Data.h"
#include <cassert>

namespace Occlusion {

/// What one query found. It is conservative: what is hidden may count as visible, never the other way round. Its tests
/// include the frustum, and need the Data to be alive. One that is used again keeps its memory.
struct Visibility {
    std::vector<int> objects; // indices of the visible ones, ascending

    bool IsBoxVisible(const Box& box) const;
    bool IsSphereVisible(const Point& center, float radius) const;

private:
    friend class Query;
    bool IsVisibleInCell(const Box& box, uint32_t cell) const;
    bool IsVisibleInCells(const Box& box, auto reachesCell) const;

    const Data* m_Data = nullptr;
    Camera m_Camera;
    std::vector<uint32_t> m_VisibleCells;
    std::vector<ScreenRect> m_Windows; // for each cell, the part of the screen through which it is seen
    ScreenRect m_OutsideWindow;        // the part of the screen that looks out of the data's bounds
    std::vector<uint32_t> m_Queue;     // cells whose windows have grown
    std::vector<uint8_t> m_IsQueued;
};

/// Finds what a camera sees: from the camera's cells outwards through the portals, each of which narrows the part of
/// the screen that looks on (the method of Luebke and Georges, with one rectangle for each cell). The data must outlive
/// it. Gates are open at first.
class Query {
public:
    explicit Query(const Data& data) : m_Data(data), m_IsGateOpen(data.gateUserIndices.size(), true) {}

    void SetGateOpen(int gate, bool open) {
        assert(gate >= 0 && gate < m_Data.GetGateCount());
        m_IsGateOpen[size_t(gate)] = open;
    }

    /// Returns false, with nothing of use in `out`, for a camera outside the data's bounds or inside something solid.
    bool QueryPortalVisibility(const Camera& camera, Visibility& out) const;

private:
    bool Start(Visibility& visibility) const;
    void Spread(Visibility& visibility) const;
    void LookOutside(Visibility& visibility, uint32_t cell) const;
    void CollectObjects(Visibility& visibility) const;
    static void Widen(Visibility& visibility, uint32_t cell, const ScreenRect& window);

    const Data& m_Data;
    std::vector<bool> m_IsGateOpen;
};

} // namespace Occlusion
