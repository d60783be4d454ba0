#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Mesh/NavMesh.h"

namespace Nav {

// ---- run-time connectors

PolyHandle NavMesh::addRunTimeConnector(const Vector3f& start, const Vector3f& end, uint32_t userId, bool bothWays,
                                        uint32_t area) {
    MeshTile* startTile = tileInCell(cellOfPoint(start), 0);
    if (!startTile) return 0;
    const TileHeader& header = *startTile->header;
    const uint8_t side = header.sideOf(end);
    MeshTile* endTile = side == kNoSide ? startTile : nullptr;
    for (MeshTile* tile : tilesBeside(*startTile, side))
        if (!endTile && tile->header->layer == 0) endTile = tile;
    if (!endTile) return 0;

    const auto snap = [&](const MeshTile& tile, const Vector3f& point) {
        const Vector3f reach{header.agentRadius, header.agentClimb, header.agentRadius};
        const NearestPolygon nearest = findNearestPolyInTile(tile, point, reach);
        const bool isInReach =
            sqrDistance2D(point, nearest.point) <= square(reach.x) && std::abs(point.y - nearest.point.y) <= reach.y;
        return isInReach ? nearest : NearestPolygon();
    };
    const NearestPolygon from = snap(*startTile, start), to = snap(*endTile, end);
    TileConnectorState& state = startTile->extras;
    const uint32_t index = header.polygonCount + state.connectorPool.peek();
    if (!from.handle || !to.handle || index >= indexCapacity()) return 0;

    RunTimeConnector connector;
    connector.start = start;
    connector.end = end;
    connector.radius = header.agentRadius;
    connector.flags = bothWays ? NAV_CONNECTOR_BOTH_WAYS : 0;
    connector.side = side;
    connector.userId = userId;
    connector.snappedStart = from.point;
    connector.snappedEnd = to.point;
    connector.area = uint8_t(std::min<uint32_t>(area, kAreaCount - 1));
    connector.polyFlags = 1u << connector.area;
    state.pushLink(connector.linkHead, {.target = from.handle, .edge = 0});
    state.pushLink(connector.linkHead, {.target = to.handle, .edge = 1});
    state.connectorPool.take(connector);

    const PolyHandle handle = tileHandleOf(*startTile) | index;
    state.pushLink(state.polygonLinkHeads[indexOf(from.handle)], {.target = handle, .edge = 0});
    if (bothWays)
        endTile->extras.pushLink(endTile->extras.polygonLinkHeads[indexOf(to.handle)],
                                 {.target = handle, .edge = 1, .side = oppositeSide(side)});
    countChange();
    return handle;
}

void NavMesh::removeRunTimeConnector(PolyHandle handle) {
    const Element element = resolveHandle(handle);
    if (!tileOfHandle(handle) || element.polygon) return;
    countChange(); // even if it is gone already: a reset took it without counting
    if (!element.connector) return;
    for (const PolyLink& link : element.extraLinks()) {
        if (!isHandleValid(link.target)) continue; // that tile was released
        TileConnectorState& ground = m_Tiles[slotOf(link.target)].extras;
        ground.dropLinks(ground.polygonLinkHeads[indexOf(link.target)],
                         [&](const PolyLink& back) { return back.target == handle; });
    }
    TileConnectorState& state = m_Tiles[slotOf(handle)].extras;
    const uint32_t slot = indexOf(handle) - element.tile->header->polygonCount;
    state.dropLinks(state.connectorPool.items[slot].linkHead, [](const PolyLink&) { return true; });
    state.connectorPool.giveBack(slot);
}

void NavMesh::resetRunTimeConnectors() {
    for (MeshTile& tile : m_Tiles) tile.extras.reset(tile.header ? tile.header->polygonCount : 0);
}

bool NavMesh::isConnectorAttached(PolyHandle polygon, PolyHandle connector) const {
    const Element ground = resolveHandle(polygon);
    if (!runTimeConnectorOf(connector) || ground.connector) return true;
    return ground && ground.extraLinks().find(connector);
}

// ---- both kinds

const OffMeshConnector* NavMesh::connectorRecord(PolyHandle handle) const {
    const Element element = resolveHandle(handle);
    if (!element.polygon) return element.connector;
    const int index = bakedConnectorIndex(handle);
    return index < 0 ? nullptr : &element.tile->connectors[index];
}

Result NavMesh::connectorEndPoints(PolyHandle previous, PolyHandle connector, Vector3f& entry, Vector3f& exit) const {
    const Element element = resolveHandle(connector);
    if (!element || !element.isConnector()) return NAV_RESULT_FAILED;

    bool isReversed = false;
    if (element.connector) {
        const PolyLink* link = element.extraLinks().find(previous);
        if (!link) return NAV_RESULT_FAILED;
        isReversed = link->edge == 1;
        entry = element.connector->snappedStart;
        exit = element.connector->snappedEnd;
    } else {
        for (const PolyLink& link : element.ownLinks())
            if (link.edge == 0) isReversed = link.target != previous;
        entry = element.tile->corner(*element.polygon, 0);
        exit = element.tile->corner(*element.polygon, 1);
    }
    if (isReversed) std::swap(entry, exit);
    return NAV_RESULT_OK;
}

uint32_t NavMesh::connectorUserId(PolyHandle handle) const {
    const OffMeshConnector* record = connectorRecord(handle);
    return record ? record->userId : 0;
}

Result NavMesh::setConnectorCost(PolyHandle handle, float cost) {
    auto* record = const_cast<OffMeshConnector*>(connectorRecord(handle));
    if (!record) return NAV_RESULT_FAILED;
    record->cost = cost >= 0 ? cost : OffMeshConnector::kAreaCost;
    countChange();
    return NAV_RESULT_OK;
}

// ---- baked connectors

int NavMesh::bakedConnectorIndex(PolyHandle handle) const {
    const Element element = resolveHandle(handle);
    if (!element.polygon || !element.polygon->isConnector()) return -1;
    return int(indexOf(handle)) - element.tile->header->firstConnectorPolygon;
}

PolyHandle NavMesh::bakedConnectorHandle(int slot, int index) const {
    if (slot < 0 || slot >= tileSlotCount()) return 0;
    const MeshTile& tile = m_Tiles[slot];
    if (!tile.header || index < 0 || index >= tile.header->connectorCount) return 0;
    return tileHandleOf(tile) | (tile.header->firstConnectorPolygon + index);
}

Result NavMesh::setConnectorEnabled(PolyHandle handle, bool enabled) {
    if (bakedConnectorIndex(handle) < 0) return NAV_RESULT_FAILED;
    Polygon& polygon = m_Tiles[slotOf(handle)].polygons[indexOf(handle)];
    polygon.flags = enabled ? 1u << polygon.area() : 0;
    countChange();
    return NAV_RESULT_OK;
}

Result NavMesh::setConnectorUserId(PolyHandle handle, uint32_t userId) {
    const int index = bakedConnectorIndex(handle);
    if (index < 0) return NAV_RESULT_FAILED;
    m_Tiles[slotOf(handle)].connectors[index].userId = userId;
    return NAV_RESULT_OK;
}

} // namespace Nav
