/*
 * Turns a level made of boxes into the cells, portals and object lists of a Data. Bake gathers
 * occluders and gates as obstacles and enlarges the bounds to hold every box, then CutIntoCells
 * splits that space until no obstacle's face runs through a piece. Portals and objects follow only
 * when the list of cells is complete, because each cell is compared with all others and portals
 * name their targets by index.
 */
#include "Platform/Occlusion/Baker.h"
#include <cmath>

namespace Occlusion {
namespace {
constexpr float kObjectMargin = 1e-3f; // in world units; nearer objects are listed in a cell

struct Obstacle {
    Box bounds;
    int32_t gate; // kNoGate for an occluder
};

struct Split {
    size_t axis = 0;
    float coordinate = 0;
    // Below any real score, so it also tells that no face was found.
    float score = -1;
};

/// The face that covers most of the space's cross-section, so that long walls part rooms before small things do.
Split ChooseSplit(const Box& space, const std::vector<Obstacle>& obstacles) {
    Split best;
    for (const Obstacle& obstacle : obstacles) {
        const Box inside = obstacle.bounds.Intersection(space);
        for (size_t axis = 0; axis < 3; ++axis) {
            auto share = [&](size_t other) {
                return (inside.max[other] - inside.min[other]) / (space.max[other] - space.min[other]);
            };
            // In a space that is 10 by 4 across, a wall 10 wide and 3 high scores 1 * 0.75 = 0.75.
            // Both of its faces get that score, and the first one found wins a tie.
            const float score = share((axis + 1) % 3) * share((axis + 2) % 3);
            for (float coordinate : {inside.min[axis], inside.max[axis]})
                if (coordinate > space.min[axis] && coordinate < space.max[axis] && score > best.score)
                    best = {axis, coordinate, score};
        }
    }
    return best;
}

// Takes its own copy of the list, so that each piece can drop the obstacles that don't reach into
// it without losing them for its sibling. Those that only touch the piece are dropped too.
void CutIntoCells(const Box& space, std::vector<Obstacle> obstacles, std::vector<Cell>& cells) {
    std::erase_if(obstacles,
                  [&](const Obstacle& obstacle) { return !obstacle.bounds.Intersection(space).HasVolume(); });
    int32_t gate = kNoGate;
    // An occluder beats a gate in the same place, whichever comes first. Where gates overlap, the
    // last one counts.
    for (const Obstacle& obstacle : obstacles) {
        if (!obstacle.bounds.Contains(space)) continue;
        if (obstacle.gate == kNoGate) return; // solid space has no cells
        gate = obstacle.gate;
    }
    // A cut lies strictly inside the space and then becomes a border of both pieces, so it can't
    // be chosen there again and the recursion ends. With no face left inside, every remaining
    // obstacle fills the whole space.
    const Split split = ChooseSplit(space, obstacles);
    if (split.score < 0) {
        cells.push_back({.bounds = space, .gate = gate});
        return;
    }
    Box lower = space, upper = space;
    lower.max[split.axis] = upper.min[split.axis] = split.coordinate;
    CutIntoCells(lower, obstacles, cells);
    CutIntoCells(upper, obstacles, cells);
}

void AddPortals(Data& data, Cell& cell) {
    cell.firstPortal = uint32_t(data.portals.size());
    for (uint32_t other = 0; other < data.cells.size(); ++other) {
        const Box face = cell.bounds.Intersection(data.cells[other].bounds);
        if (!face.IsValid()) continue;
        for (uint16_t axis = 0; axis < 3; ++axis) {
            auto isFlat = [&](int along) { return face.min[size_t(along % 3)] == face.max[size_t(along % 3)]; };
            // The overlap must be flat along exactly one axis. That rules out the cell itself,
            // which has volume, and neighbours that meet only in an edge or a corner. Exact
            // comparison works because both sides of a cut hold the same coordinate.
            if (isFlat(axis) && !isFlat(axis + 1) && !isFlat(axis + 2))
                data.portals.push_back({.bounds = face,
                                        .target = other,
                                        .axis = axis,
                                        .leadsUp = face.min[axis] == cell.bounds.max[axis]});
        }
    }
    cell.portalCount = uint32_t(data.portals.size()) - cell.firstPortal;
}

void AddObjects(Data& data, Cell& cell) {
    cell.firstObject = uint32_t(data.cellObjects.size());
    // An object may fill solid space, as a drawn wall does, and so is found from the cells beside
    // it. One that reaches several cells is listed in each.
    const Box reach = cell.bounds.Grown(kObjectMargin);
    for (uint32_t object = 0; object < data.objects.size(); ++object)
        if (data.objects[object].bounds.Touches(reach)) data.cellObjects.push_back(object);
    cell.objectCount = uint32_t(data.cellObjects.size()) - cell.firstObject;
}
} // namespace

Data Bake(const BakeInput& input) {
    Data data;
    data.objects = input.objects;
    std::vector<Obstacle> obstacles;
    for (const Box& occluder : input.occluders) obstacles.push_back({occluder, kNoGate});
    for (const StaticObject& gate : input.gates) {
        // The number is read before the push below, so gates count from 0 and match their place in
        // gateUserIndices.
        obstacles.push_back({gate.bounds, data.GetGateCount()});
        data.gateUserIndices.push_back(gate.userIndex);
    }

    data.bounds = input.viewVolume;
    auto include = [&](const Box& box) {
        data.bounds.Add(box.min);
        data.bounds.Add(box.max);
    };
    for (const Obstacle& obstacle : obstacles) include(obstacle.bounds);
    for (const StaticObject& object : data.objects) include(object.bounds);

    CutIntoCells(data.bounds, obstacles, data.cells);
    for (Cell& cell : data.cells) {
        AddPortals(data, cell);
        AddObjects(data, cell);
    }
    return data;
}

} // namespace Occlusion
