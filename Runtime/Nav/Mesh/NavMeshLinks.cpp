#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Nav/Geometry.h"
#include "Runtime/Nav/Mesh/NavMesh.h"

namespace Nav {

namespace {
constexpr float kPortalTolerance = 0.01f;
constexpr int kMostLinksPerPortal = 4;

/// A tile's border edge in two dimensions: heights over the coordinate that runs along the border.
struct Slab {
    float border; // the coordinate across the border
    float start, end;
    float startHeight, endHeight;

    Slab(const MeshTile& tile, const Polygon& polygon, int edge, uint8_t side) {
        const Vector3f &a = tile.corner(polygon, edge), &b = tile.corner(polygon, polygon.nextCorner(edge));
        border = facesAlongX(side) ? a.x : a.z;
        start = facesAlongX(side) ? a.z : a.x;
        end = facesAlongX(side) ? b.z : b.x;
        startHeight = a.y;
        endHeight = b.y;
    }
    float low() const { return std::min(start, end); }
    float high() const { return std::max(start, end); }
    float fractionAt(float along) const { return (along - start) / (end - start); }
    float heightAt(float along) const { return startHeight + (endHeight - startHeight) * fractionAt(along); }
    uint8_t rangeAt(float along) const { return FloatToInt<uint8_t>(fractionAt(along) * PolyLink::kWholeEdge); }

    bool meets(const Slab& other, float climb) const {
        if (std::abs(border - other.border) > kPortalTolerance) return false;
        const float from = std::max(low(), other.low()) + kPortalTolerance;
        const float to = std::min(high(), other.high()) - kPortalTolerance;
        if (from > to) return false;
        const float firstGap = other.heightAt(from) - heightAt(from), lastGap = other.heightAt(to) - heightAt(to);
        return firstGap * lastGap < 0 || std::min(square(firstGap), square(lastGap)) <= square(2 * climb);
    }
};

/// Links from a border edge to the polygons of the target that meet it. Their targets are polygon indices.
FixedList<PolyLink, kMostLinksPerPortal> collectPortalPolygons(const Slab& slab, const MeshTile& target, uint8_t side) {
    FixedList<PolyLink, kMostLinksPerPortal> links;
    for (int index = 0; index < target.header->groundCount(); ++index) {
        const Polygon& polygon = target.polygons[index];
        for (int edge = 0; edge < polygon.vertexCount; ++edge) {
            if (polygon.edgeNeighbours[edge] != (NAV_EDGE_PORTAL | side)) continue;
            const Slab other(target, polygon, edge, side);
            if (!slab.meets(other, target.header->agentClimb)) continue;
            const uint8_t a = slab.rangeAt(std::max(slab.low(), other.low()));
            const uint8_t b = slab.rangeAt(std::min(slab.high(), other.high()));
            links.push({.target = PolyHandle(index), .rangeMin = std::min(a, b), .rangeMax = std::max(a, b)});
            break;
        }
    }
    return links;
}
} // namespace

void NavMesh::linkTile(MeshTile& tile) {
    tile.freeLinkHead = NAV_NO_LINK;
    for (int i = tile.header->linkCapacity; i-- > 0;) tile.links[i].next = std::exchange(tile.freeLinkHead, i);
    linkInternalEdges(tile);
    anchorConnectors(tile);
    forEachNeighbour(tile, [&](MeshTile& other, uint8_t side) {
        linkTileEdges(tile, other, side);
        linkTileEdges(other, tile, oppositeSide(side));
        linkTargetConnectors(tile, other, side);
        linkTargetConnectors(other, tile, oppositeSide(side));
    });
}

void NavMesh::linkInternalEdges(MeshTile& tile) {
    const PolyHandle base = tileHandleOf(tile);
    for (Polygon& polygon : std::span(tile.polygons, tile.header->polygonCount)) {
        polygon.linkHead = NAV_NO_LINK;
        if (polygon.isConnector()) continue;
        for (int edge = polygon.vertexCount; edge-- > 0;) // backwards: the list ends up in the order of the edges
            if (const uint16_t across = polygon.edgeNeighbours[edge]; across && !(across & NAV_EDGE_PORTAL))
                tile.pushLink(polygon, {.target = base | (across - 1), .edge = uint8_t(edge)});
    }
}

void NavMesh::linkTileEdges(MeshTile& tile, const MeshTile& target, uint8_t side) {
    for (Polygon& polygon : std::span(tile.polygons, tile.header->groundCount()))
        for (uint8_t edge = 0; edge < polygon.vertexCount; ++edge) {
            const uint16_t across = polygon.edgeNeighbours[edge];
            const uint8_t facing = uint8_t(across);
            if (!(across & NAV_EDGE_PORTAL) || (side != kNoSide && facing != side)) continue;
            for (PolyLink link : collectPortalPolygons({tile, polygon, edge, facing}, target, oppositeSide(facing))) {
                link.target |= tileHandleOf(target);
                link.edge = edge;
                link.side = facing;
                tile.pushLink(polygon, link);
            }
        }
}

/// Moves one end of a connector onto the tile `ground`, which lies at that side of its owner, and links the two.
void NavMesh::anchorEnd(MeshTile& owner, const OffMeshConnector& connector, uint8_t end, MeshTile& ground,
                        uint8_t side) {
    const Vector3f& point = end == 0 ? connector.start : connector.end;
    const Vector3f reach{connector.radius, owner.header->agentClimb, connector.radius};
    const NearestPolygon nearest = findNearestPolyInTile(ground, point, reach);
    if (!nearest.handle || sqrDistance2D(point, nearest.point) > square(connector.radius)) return;

    Polygon& polygon = owner.polygons[connector.polygon];
    owner.vertices[polygon.vertexIndices[end]] = nearest.point;
    owner.pushLink(polygon, {.target = nearest.handle, .edge = end, .side = side});
    if (end == 1 && !connector.goesBothWays()) return;
    const PolyHandle handle = tileHandleOf(owner) | connector.polygon;
    ground.pushLink(ground.polygons[indexOf(nearest.handle)],
                    {.target = handle, .edge = PolyLink::kToConnector, .side = oppositeSide(side)});
}

void NavMesh::anchorConnectors(MeshTile& tile) {
    for (const OffMeshConnector& connector : std::span(tile.connectors, tile.header->connectorCount)) {
        anchorEnd(tile, connector, 0, tile, kNoSide);
        if (connector.side == kNoSide) anchorEnd(tile, connector, 1, tile, kNoSide);
    }
}

void NavMesh::linkTargetConnectors(MeshTile& tile, MeshTile& target, uint8_t side) {
    for (const OffMeshConnector& connector : std::span(target.connectors, target.header->connectorCount))
        if (connector.side == oppositeSide(side)) anchorEnd(target, connector, 1, tile, connector.side);
}

void NavMesh::unlinkTile(MeshTile& tile, const MeshTile& target) {
    const uint32_t slot = slotOf(tileHandleOf(target));
    const auto leadsThere = [&](const PolyLink& link) { return slotOf(link.target) == slot; };
    for (Polygon& polygon : std::span(tile.polygons, tile.header->polygonCount))
        removeLinks(tile.links, polygon.linkHead, tile.freeLinkHead, leadsThere);
    for (uint32_t& head : tile.extras.polygonLinkHeads) tile.extras.dropLinks(head, leadsThere);
}

} // namespace Nav
