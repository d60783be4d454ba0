#pragma once
#include "Runtime/Nav/Query/NavMeshQuery.h"

namespace Nav {

constexpr int kMostCorners = 4;
using Corners = FixedList<Corner, kMostCorners>;
using HandleSpan = std::span<const PolyHandle>;

// A path lies in the first `count` handles of its buffer. These return the new count, cut to the buffer. `visited` are
// the polygons that a move crossed or a search found; a path that shares none with them stays as it is.
int mergeMovedStart(std::span<PolyHandle> buffer, int count, HandleSpan visited);
int mergeMovedEnd(std::span<PolyHandle> buffer, int count, HandleSpan visited);
int mergeShortcut(std::span<PolyHandle> buffer, int count, HandleSpan visited);

/// The polygons from an agent's position to its target. Both ends can move, and the path follows without a new search.
class Corridor {
public:
    void init(const NavMesh& mesh, int capacity);
    void setMesh(const NavMesh& mesh) { m_Mesh = &mesh; }
    void reset(PolyHandle polygon, const Vector3f& point);
    void setPath(const Vector3f& target, const NavMeshQuery& query, HandleSpan path, bool isPartial);
    void jumpToTarget();

    const Vector3f& position() const { return m_Position; }
    const Vector3f& target() const { return m_Target; }
    HandleSpan path() const { return {m_Buffer.data(), size_t(m_Count)}; }
    PolyHandle firstPolygon() const { return m_Count ? m_Buffer[0] : 0; }
    PolyHandle lastPolygon() const { return m_Count ? m_Buffer[m_Count - 1] : 0; }

    bool isValid() const { return m_IsValid; }
    void setValid(bool valid) { m_IsValid = valid; }
    bool isPartial() const { return m_IsPartial; } // the path ends short of the requested target
    void setPartial(bool partial) { m_IsPartial = partial; }
    bool isStale() const { return m_ChangeStamp != m_Mesh->changeCount(); } // the mesh has changed since its search
    void markStale(bool stale) { m_ChangeStamp = stale ? 0 : m_Mesh->changeCount(); }
    void setChangeStamp(uint32_t stamp) { m_ChangeStamp = stamp; }

    /// The trail holds the polygons that the position has crossed since a path search began there. It joins the
    /// search's result to the position of that time.
    void beginTrail() { m_Trail = {{firstPolygon()}, 1}; }
    HandleSpan trail() const { return {m_Trail.begin(), size_t(m_Trail.count)}; }
    /// False if the trail no longer leads to the position, so that no result can be joined.
    bool endsTrail() const { return !m_Trail.empty() && m_Trail.back() == firstPolygon(); }

    /// The corners ahead, up to the first connector. The position itself takes one of the `max`, and is dropped.
    Result findCorners(Corners& corners, int max, const NavMeshQuery& query) const;

    // These move an end along the surface. A failure makes the corridor invalid.
    void movePosition(const Vector3f& point, NavMeshQuery& query, const QueryFilter& filter);
    void moveTarget(const Vector3f& point, NavMeshQuery& query, const QueryFilter& filter);

    void shortcutToVisible(const Vector3f& next, const NavMeshQuery& query, const QueryFilter& filter);
    /// Looks for a shorter path by a few steps of a search.
    bool shortcutTopology(NavMeshQuery& query, const QueryFilter& filter);

    /// Moves the corridor's start to the connector's exit. Returns false, and changes nothing, if the path doesn't lead
    /// through the connector.
    bool enterConnector(PolyHandle connector, Vector3f& entry, Vector3f& exit);

private:
    void extendTrail(HandleSpan crossed);

    Vector3f m_Position, m_Target;
    const NavMesh* m_Mesh = nullptr;
    Array<PolyHandle> m_Buffer;
    int m_Count = 0;
    bool m_IsValid = false, m_IsPartial = false;
    uint32_t m_ChangeStamp = 0;
    FixedList<PolyHandle, 32> m_Trail; // cut off when it is full, and then doesn't end at the position
};

} // namespace Nav
