#pragma once
#include "Runtime/Math/Vector3.h"
#include <optional>
#include <vector>

/// Walkable ground as its author lays it out. Polygons join wherever their edges touch. They are where an agent's
/// middle may be: keep them its radius off the walls.
///     plan.AddRectangle({0.5f, 0, 0.5f}, 9, 5); // a room of 10 by 6 m
///     plan.AddRectangle({4.5f, 0, 5.5f}, 1, 2); // a doorway 2 m wide, through a wall of 1 m
///     plan.AddRectangle({0.5f, 0, 7.5f}, 9, 5); // the next room
///     SetLevelNavMesh(WriteTileSet(plan));
struct NavMeshPlan {
    struct Polygon {
        std::vector<Vector3f> corners; // 3 to 6, convex, either way round, within one tile
        int area = 0;
        std::optional<float> middleHeight = {}; // where the ground bulges or sags between the corners
    };
    struct Connector {
        Vector3f start, end; // both in one tile, or in two tiles that touch
        bool bothWays = true;
        int area = 2; // "Jump"
    };

    Vector3f origin; // a corner of the tile grid
    float tileSize = 16;
    float agentRadius = 0.5f, agentHeight = 2, agentClimb = 0.4f;
    bool hasHeightMesh = false;
    std::vector<Polygon> polygons;
    std::vector<Connector> connectors;

    /// Adds a level rectangle, from its corner with the least x and z. It may be larger than a tile, and is cut where
    /// tiles meet: so set their origin and size first.
    void AddRectangle(const Vector3f& corner, float sizeX, float sizeZ, int area = 0);
};

struct WrittenTileSet {
    std::vector<uint8_t> bytes;
    /// In the plan's order. An OffMeshLink names its connector by this, in m_DtPolyRef.
    std::vector<uint32_t> connectorHandles;
};

/// Tiles with portals, detail triangles and BV trees. What doesn't fit is reported and left out.
WrittenTileSet WriteTileSet(const NavMeshPlan& plan);
