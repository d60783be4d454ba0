#pragma once
#include "Platform/Occlusion/Geometry.h"
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

/// Occlusion culling by cells and portals. The empty space of a level is cut into boxes (cells), joined by the
/// rectangles in which they touch (portals); what belongs to no cell is solid. A gate is a set of cells that can be
/// closed, as a door is. Objects are static things to be culled, each listed in the cells that it touches.
namespace Occlusion {

constexpr int32_t kNoGate = -1;

struct Cell {
    Box bounds;
    int32_t gate = kNoGate;
    uint32_t firstPortal = 0, portalCount = 0; // range of Data::portals that lead out of this cell
    uint32_t firstObject = 0, objectCount = 0; // range of Data::cellObjects
};

struct Portal {
    Box bounds;          // flat along the axis
    uint32_t target = 0; // index of the cell behind it
    uint16_t axis = 0;
    uint16_t leadsUp = 0; // 1 if the target lies towards larger coordinates, else 0
};

struct StaticObject {
    Box bounds;
    uint32_t userIndex = 0; // whatever the baker's caller finds it by
};

/// A baked level. Never changed once loaded, so any number of queries may share it.
///
/// Stored, little-endian: "OCCL", the version, the five counts, the bounds, then the five arrays as they lie in memory.
class Data {
public:
    /// Null unless the bytes are whole and of this version, with every index in range and every box finite.
    static std::unique_ptr<Data> Load(std::span<const uint8_t> bytes);
    static bool IsDeprecated(std::span<const uint8_t> bytes); // whether an earlier version stored them
    std::vector<uint8_t> Save() const;

    int GetObjectCount() const { return int(objects.size()); }
    int GetGateCount() const { return int(gateUserIndices.size()); }
    uint32_t GetObjectUserIndex(int object) const { return objects[size_t(object)].userIndex; }
    uint32_t GetGateUserIndex(int gate) const { return gateUserIndices[size_t(gate)]; }

    std::span<const Portal> GetPortals(const Cell& cell) const {
        return std::span(portals).subspan(cell.firstPortal, cell.portalCount);
    }
    std::span<const uint32_t> GetObjects(const Cell& cell) const {
        return std::span(cellObjects).subspan(cell.firstObject, cell.objectCount);
    }

    Box bounds = {}; // the baked space; nothing outside is known to be hidden
    std::vector<Cell> cells;
    std::vector<Portal> portals;
    std::vector<StaticObject> objects;
    std::vector<uint32_t> cellObjects; // indices of objects, grouped by cell
    std::vector<uint32_t> gateUserIndices;

private:
    bool IsSound() const;
};

} // namespace Occlusion
