#pragma once
#include "Platform/Occlusion/Data.h"

namespace Occlusion {

/// A level as the baker sees it: boxes along the axes, in world space.
struct BakeInput {
    Box viewVolume = {};        // where cameras can be; it is grown to hold all that follows
    std::vector<Box> occluders; // solid and opaque through and through: walls, floors
    /// What is to be culled. A wall that is drawn is an object as well as an occluder.
    std::vector<StaticObject> objects;
    std::vector<StaticObject> gates; // each fills the opening that it closes
};

/// Cuts the empty space into cells by a k-d tree along the faces of occluders and gates. The time grows with the square
/// of the number of cells: it is meant for hundreds of occluders.
Data Bake(const BakeInput& input);

} // namespace Occlusion
