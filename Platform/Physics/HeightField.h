#pragma once
#include <cstdint>
#include <span>

namespace PhysicsKit {

/// A corner of the grid, and the two triangles of the cell that begins there.
struct HeightFieldSample {
    int16_t height;
    uint8_t material0 : 7;   // the low bits of a material index
    uint8_t tessellated : 1; // set: the cell's diagonal starts at this corner
    uint8_t material1 : 7;
    uint8_t unused : 1;
};

/// Rows follow each other along x, columns along z.
struct HeightFieldDesc {
    int rowCount = 0; // both at least 2
    int columnCount = 0;
    std::span<const HeightFieldSample> samples; // row by row; they are copied
};

class HeightField {
public:
    static HeightField* Create(const HeightFieldDesc& desc); // null if invalid
    /// Its owner lets go. The field goes with the last shape that uses it.
    virtual void Release() = 0;
    /// Shapes that use the field keep their old bounds: make them anew.
    virtual bool LoadFromDesc(const HeightFieldDesc& desc) = 0;

protected:
    ~HeightField() = default;
};

} // namespace PhysicsKit
