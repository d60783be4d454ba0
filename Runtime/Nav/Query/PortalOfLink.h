#pragma once
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Query/NavMeshQuery.h"

namespace Nav {

/// Finds where a path passes through the link. Returns false if the link names no edge, or a baked connector has no
/// link back. Inline for the inner loops of searches.
inline bool portalOfLink(PolyHandle fromHandle, const Element& from, const PolyLink& link, const Element& to,
                         Portal& portal) {
    portal.leadsToConnector = to.isConnector();
    if (const RunTimeConnector* connector = from.connector ? from.connector : to.connector)
        portal.left = portal.right = link.edge == 0 ? connector->start : connector->end;
    else if (from.polygon->isConnector())
        portal.left = portal.right = from.tile->corner(*from.polygon, link.edge);
    else if (to.polygon->isConnector()) {
        const PolyLink* back = to.ownLinks().find(fromHandle);
        if (!back) return false;
        portal.left = portal.right = to.tile->corner(*to.polygon, back->edge);
    } else {
        if (link.edge >= from.polygon->vertexCount) return false;
        const Vector3f& a = from.tile->corner(*from.polygon, link.edge);
        const Vector3f& b = from.tile->corner(*from.polygon, from.polygon->nextCorner(link.edge));
        const bool isWhole = link.coversWholeEdge();
        portal.left = isWhole ? a : pointAlong(a, b, PolyLink::fraction(link.rangeMin));
        portal.right = isWhole ? b : pointAlong(a, b, PolyLink::fraction(link.rangeMax));
    }
    return true;
}

} // namespace Nav
