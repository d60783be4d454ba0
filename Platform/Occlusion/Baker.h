#pragma once
#include "Platform/Occlusion/Data.h"

namespace Occlusion {

/// A level as axis-aligned boxes, in world space.
struct BakeInput {
    Box viewVolume = {};        // where cameras can be; the baker enlarges it to hold all boxes below
    std::vector<Box> occluders; // solid and opaque: walls, floors
    /// What is to be culled. A wall that is drawn is an object as well as an occluder.
    std::vector<StaticObject> objects;
    std::vector<StaticObject> gates; // doors and the like, as large as the openings that they close
};

/// Cuts the empty space into cells by a k-d tree along the faces of occluders and gates. The time grows with the square
/// of the number of cells: it is meant for hundreds of occluders.
Data Bake(const BakeInput& input);

} // namespace Occlusion
