// Occlusion data either is refused, or can be queried from each of its cells with its gates open and closed.
#include "Platform/Occlusion/Baker.h"
#include "Platform/Occlusion/Query.h"
#include "Tests/Fuzz/Fuzz.h"
#include <cstdlib>

using namespace Occlusion;

// Loads the input as occlusion data and drops it if it is refused. Accepted data must save to the
// same bytes, and is then queried from the lowest corner of each cell, first with every gate open
// and then with every gate closed.
static Camera LookAlongZ(const Point& from) {
    Camera camera;
    // The last four values are the translation, and w equals the depth. Seen from the origin, (1,
    // 2, 4) becomes (1, 2, 4, 4), which is 0.25 across and 0.5 up after the division.
    camera.worldToClip = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 1, -from[0], -from[1], -from[2], -from[2]};
    camera.position = from;
    camera.nearBounds = {from, from};
    return camera;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    const auto data = Data::Load({bytes, size});
    if (!data) return 0;
    // Bytes that Load let pass but Save wouldn't write, such as a surplus tail, abort here.
    if (data->Save() != std::vector(bytes, bytes + size)) abort();
    Query query(*data);
    Visibility visibility;
    for (bool open : {true, false}) {
        for (int gate = 0; gate < data->GetGateCount(); ++gate) query.SetGateOpen(gate, open);
        for (const Cell& cell : data->cells) {
            if (!query.QueryPortalVisibility(LookAlongZ(cell.bounds.min), visibility)) continue;
            for (int object : visibility.objects)
                if (object >= data->GetObjectCount()) abort();
            visibility.IsBoxVisible(cell.bounds);
            visibility.IsSphereVisible(cell.bounds.max, 1);
        }
    }
    return 0;
}

std::vector<FuzzSeed> MakeFuzzSeeds() {
    BakeInput rooms;
    rooms.viewVolume = {{-8, 0, -8}, {8, 4, 8}};
    // Three boxes form a wall with a doorway 2 wide and 3 high, which the gate below fills
    // exactly.
    rooms.occluders = {{{-8, 0, 1}, {-1, 4, 2}}, {{1, 0, 1}, {8, 4, 2}}, {{-1, 3, 1}, {1, 4, 2}}};
    rooms.gates = {{{{-1, 0, 1}, {1, 3, 2}}, 2}};
    rooms.objects = {{{{0, 0, 4}, {1, 1, 5}}, 0}, {{{-5, 0, -3}, {-4, 2, 6}}, 1}};
    return {Bake({}).Save(), Bake(rooms).Save()};
}
