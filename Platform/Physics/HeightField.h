#pragma once
#include <cstdint>
#include <span>

namespace PhysicsKit {

/// A corner of the grid, and the two triangles of the cell that begins there.
struct HeightFieldSample {
    int16_t height;          // times HeightFieldGeometry::heightScale
    uint8_t material0 : 7;   // the low bits of a triangle's material index
    uint8_t tessellated : 1; // 1 if the cell's diagonal starts at this corner, 0 if it joins the next two
    uint8_t material1 : 7;
    uint8_t unused : 1;
};

/// Rows follow each other along x, columns along z.
struct HeightFieldDesc {
    int rowCount = 0; // both at least 2
    int columnCount = 0;
    std::span<const HeightFieldSample> samples; // row by row; they are copied
};

/// The samples of a terrain, which any number of shapes may share.
class HeightField {
public:
    static HeightField* Create(const HeightFieldDesc& desc); // null, with a report, if the description is not valid
    /// Drops the creator's reference. The field is deleted with the last shape that uses it.
    virtual void Release() = 0;
    /// Replaces all samples. Shapes that use the field keep their old bounds, and have to be created anew.
    virtual bool LoadFromDesc(const HeightFieldDesc& desc) = 0;

protected:
    ~HeightField() = default;
};

} // namespace PhysicsKit
