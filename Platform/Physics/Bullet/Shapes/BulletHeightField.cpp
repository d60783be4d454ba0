#include "Platform/Physics/Bullet/Shapes/BulletHeightField.h"
#include "Platform/Physics/Refusal.h"
#include <LinearMath/btAabbUtil2.h>
#include <algorithm>
#include <memory>

namespace PhysicsKit {

HeightField* HeightField::Create(const HeightFieldDesc& desc) {
    auto field = std::make_unique<BulletHeightField>();
    return field->LoadFromDesc(desc) ? field.release() : nullptr;
}

void BulletHeightField::Release() {
    if (--m_Users == 0) delete this;
}

bool BulletHeightField::LoadFromDesc(const HeightFieldDesc& desc) {
    bool isValid = desc.rowCount >= 2 && desc.columnCount >= 2 &&
                   desc.samples.size() == size_t(desc.rowCount) * size_t(desc.columnCount);
    if (!Require(isValid, "A height field needs at least two rows and two columns, and a sample for each corner."))
        return false;
    m_RowCount = desc.rowCount;
    m_ColumnCount = desc.columnCount;
    m_Samples.assign(desc.samples.begin(), desc.samples.end());
    auto [lowest, highest] = std::ranges::minmax(m_Samples, {}, &HeightFieldSample::height);
    m_Lowest = lowest.height;
    m_Highest = highest.height;
    return true;
}

HeightFieldShape::HeightFieldShape(const HeightFieldGeometry& geometry)
    : m_Field(static_cast<const BulletHeightField&>(*geometry.field)),
      m_Scale(geometry.rowScale, geometry.heightScale, geometry.columnScale),
      m_MaterialHighBits(geometry.materialHighBits),
      m_HoleMaterial(geometry.holeMaterial) {
    m_shapeType = FAST_CONCAVE_MESH_PROXYTYPE; // unused by Bullet; it would treat the custom type as a distance field
}

int HeightFieldShape::GetTriangleMaterial(int triangle) const {
    size_t index = size_t(triangle) / 2;
    if (index >= m_Field.m_Samples.size()) return m_MaterialHighBits; // the contact is older than the current samples
    const HeightFieldSample& sample = m_Field.m_Samples[index];
    return m_MaterialHighBits | (triangle % 2 == 0 ? sample.material0 : sample.material1);
}

btVector3 HeightFieldShape::GetCorner(int row, int column) const {
    float height = m_Field.m_Samples[row * m_Field.m_ColumnCount + column].height;
    return btVector3(float(row), height, float(column)) * m_Scale;
}

static int CellAt(float coordinate, int sampleCount) {
    return int(std::fmin(std::fmax(coordinate, 0.0f), float(sampleCount - 2)));
}

void HeightFieldShape::processAllTriangles(btTriangleCallback* callback, const btVector3& low,
                                           const btVector3& high) const {
    int firstRow = CellAt(low.x() / m_Scale.x(), m_Field.m_RowCount);
    int lastRow = CellAt(high.x() / m_Scale.x(), m_Field.m_RowCount);
    int firstColumn = CellAt(low.z() / m_Scale.z(), m_Field.m_ColumnCount);
    int lastColumn = CellAt(high.z() / m_Scale.z(), m_Field.m_ColumnCount);

    auto offer = [&](int number, const btVector3& a, const btVector3& b, const btVector3& c) {
        btVector3 corners[] = {a, b, c};
        if (GetTriangleMaterial(number) == m_HoleMaterial) return;
        if (TestTriangleAgainstAabb2(corners, low, high)) callback->processTriangle(corners, 0, number);
    };
    for (int row = firstRow; row <= lastRow; ++row)
        for (int column = firstColumn; column <= lastColumn; ++column) {
            int sample = row * m_Field.m_ColumnCount + column;
            btVector3 first = GetCorner(row, column);
            btVector3 alongX = GetCorner(row + 1, column);
            btVector3 alongZ = GetCorner(row, column + 1);
            btVector3 opposite = GetCorner(row + 1, column + 1);
            if (m_Field.m_Samples[sample].tessellated) {
                offer(2 * sample, first, opposite, alongX);
                offer(2 * sample + 1, first, alongZ, opposite);
            } else {
                offer(2 * sample, first, alongZ, alongX);
                offer(2 * sample + 1, alongX, alongZ, opposite);
            }
        }
}

void HeightFieldShape::getAabb(const btTransform& pose, btVector3& low, btVector3& high) const {
    btVector3 first(0, float(m_Field.m_Lowest), 0);
    btVector3 last(float(m_Field.m_RowCount - 1), float(m_Field.m_Highest), float(m_Field.m_ColumnCount - 1));
    btTransformAabb(first * m_Scale, last * m_Scale, 0, pose, low, high);
}

} // namespace PhysicsKit
