#include "Platform/Occlusion/Query.h"

namespace Occlusion {

/// Surfaces lie on the borders of cells, and boxes that are computed twice differ by rounding. In world units.
static constexpr float kTouchMargin = 1e-3f;

bool Query::QueryPortalVisibility(const Camera& camera, Visibility& out) const {
    out.m_Data = &m_Data;
    out.m_Camera = camera;
    out.m_OutsideWindow = {};
    out.objects.clear();
    out.m_VisibleCells.clear();
    out.m_Queue.clear();
    out.m_Windows.assign(m_Data.cells.size(), {});
    out.m_IsQueued.assign(m_Data.cells.size(), false);
    if (!Start(out)) return false;
    Spread(out);
    CollectObjects(out);
    return true;
}

bool Query::Start(Visibility& visibility) const {
    const Camera& camera = visibility.m_Camera;
    if (!m_Data.bounds.Contains(camera.nearBounds)) return false;
    bool isInACell = false;
    for (uint32_t cell = 0; cell < m_Data.cells.size(); ++cell) {
        const Box& bounds = m_Data.cells[cell].bounds;
        isInACell |= bounds.Contains({camera.position, camera.position});
        if (bounds.Touches(camera.nearBounds)) Widen(visibility, cell, ScreenRect::Whole());
    }
    return isInACell;
}

/// A cell is walked again whenever its window grows. Windows only grow, to edges of portals, so this ends.
void Query::Spread(Visibility& visibility) const {
    const Camera& camera = visibility.m_Camera;
    for (size_t next = 0; next < visibility.m_Queue.size(); ++next) {
        const uint32_t index = visibility.m_Queue[next];
        visibility.m_IsQueued[index] = false;
        const Cell& cell = m_Data.cells[index];
        const bool isClosed = cell.gate != kNoGate && !m_IsGateOpen[size_t(cell.gate)];
        if (isClosed && !cell.bounds.Touches(camera.nearBounds)) continue; // what is behind a closed gate is hidden

        LookOutside(visibility, index);
        // Portals aren't tested against the frustum: one in front of the near plane still shows what lies behind it.
        for (const Portal& portal : m_Data.GetPortals(cell)) {
            if (!camera.LooksThrough(portal.axis, portal.bounds.min[portal.axis], portal.leadsUp)) continue;
            const ScreenRect window = visibility.m_Windows[index].Intersection(camera.Project(portal.bounds));
            if (!window.IsEmpty()) Widen(visibility, portal.target, window);
        }
    }
}

/// Where a cell ends at the data's bounds, that face is a portal to all that lies beyond.
void Query::LookOutside(Visibility& visibility, uint32_t cell) const {
    const Camera& camera = visibility.m_Camera;
    for (size_t axis = 0; axis < 3; ++axis)
        for (bool upwards : {false, true}) {
            Box face = m_Data.cells[cell].bounds;
            const float border = (upwards ? m_Data.bounds.max : m_Data.bounds.min)[axis];
            if ((upwards ? face.max : face.min)[axis] != border || !camera.LooksThrough(int(axis), border, upwards))
                continue;
            face.min[axis] = face.max[axis] = border;
            const ScreenRect window = visibility.m_Windows[cell].Intersection(camera.Project(face));
            if (!window.IsEmpty()) visibility.m_OutsideWindow = visibility.m_OutsideWindow.Hull(window);
        }
}

void Query::Widen(Visibility& visibility, uint32_t cell, const ScreenRect& window) {
    ScreenRect& known = visibility.m_Windows[cell];
    if (known.IsEmpty()) visibility.m_VisibleCells.push_back(cell);
    const ScreenRect wider = known.Hull(window);
    if (wider == known) return;
    known = wider;
    if (!visibility.m_IsQueued[cell]) visibility.m_Queue.push_back(cell);
    visibility.m_IsQueued[cell] = true;
}

void Query::CollectObjects(Visibility& visibility) const {
    std::vector<int>& objects = visibility.objects;
    for (uint32_t cell : visibility.m_VisibleCells)
        for (uint32_t object : m_Data.GetObjects(m_Data.cells[cell]))
            if (visibility.IsVisibleInCell(m_Data.objects[object].bounds, cell)) objects.push_back(int(object));
    std::ranges::sort(objects);
    objects.erase(std::unique(objects.begin(), objects.end()), objects.end());
}

bool Visibility::IsVisibleInCell(const Box& box, uint32_t cell) const {
    const Box part = box.Intersection(m_Data->cells[cell].bounds.Grown(kTouchMargin));
    if (!part.IsValid() || !m_Camera.IsInsidePlanes(part)) return false;
    return m_Windows[cell] == ScreenRect::Whole() || !m_Windows[cell].Intersection(m_Camera.Project(part)).IsEmpty();
}

bool Visibility::IsVisibleInCells(const Box& box, auto reachesCell) const {
    if (!m_Camera.IsInsidePlanes(box)) return false;
    if (!m_Data->bounds.Contains(box) && !m_OutsideWindow.Intersection(m_Camera.Project(box)).IsEmpty()) return true;
    return std::ranges::any_of(m_VisibleCells, [&](uint32_t cell) {
        return reachesCell(m_Data->cells[cell].bounds) && IsVisibleInCell(box, cell);
    });
}

bool Visibility::IsBoxVisible(const Box& box) const {
    return IsVisibleInCells(box, [](const Box&) { return true; });
}

bool Visibility::IsSphereVisible(const Point& center, float radius) const {
    return IsVisibleInCells(Box{center, center}.Grown(radius), [&](const Box& cell) {
        Point gap;
        for (size_t axis = 0; axis < 3; ++axis)
            gap[axis] = center[axis] - std::clamp(center[axis], cell.min[axis], cell.max[axis]);
        return Dot(gap, gap) <= radius * radius;
    });
}

} // namespace Occlusion
