#pragma once
#include "Packer/Navigation/TileWriter.h"
#include "Runtime/Nav/Query/NavMeshQuery.h"
#include <string>

/// Squares of that size, drawn as text: x runs along a row and z from row to row. '.' is ground of area 0, a digit is
/// ground of that area, and anything else is a hole. A tile is four squares wide.
NavMeshPlan PlanFromMap(const std::vector<std::string>& rows, float squareSize = 2);
std::vector<std::string> MakeRandomMap(int size, int holesInHundred, unsigned seed);

/// A loaded mesh with a query.
struct TestNavMesh {
    explicit TestNavMesh(const NavMeshPlan& plan, int searchNodes = 2048);

    Nav::NearestPolygon At(const Vector3f& point) const; // has no handle if the point isn't on the mesh

    struct Path {
        Nav::Result result = 0;
        std::vector<Nav::PolyHandle> polygons;
        std::vector<Nav::Corner> corners;

        bool IsComplete() const { return result == Nav::NAV_RESULT_OK; }
    };
    Path FindPath(const Vector3f& from, const Vector3f& to, int iterationsPerSlice = 1 << 20);

    WrittenTileSet set;
    Nav::NavMesh mesh;
    Nav::NavMeshQuery query;
    Nav::QueryFilter filter;
};

/// Runs all queries, a crowd and carving on the tiles, if they load. Aborts if a complete path has the wrong ends.
bool ExerciseTileSet(std::span<const uint8_t> bytes);
/// A small tile set that uses every part of the format.
std::vector<uint8_t> MakeVariedTileSet(bool hasHeightMesh);
