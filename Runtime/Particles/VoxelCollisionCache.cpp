#include "Runtime/Particles/VoxelCollisionCache.h"
#include "Runtime/Core/Hash/MurmurHash.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/FloatToInt.h"
#include <algorithm>
#include <cmath>
#include <limits>
#include <sparsehash/dense_hash_map>

static uint64_t HashCell(int x, int y, int z) {
    int32_t cell[] = {x, y, z};
    return ComputeMurmurHash64A(cell, sizeof cell, 0xDEADBEEF186726FE);
}

/// The dominant axis and its sign, from 0 for +x and 1 for -x to 5 for -z.
static unsigned GetMainDirection(const Vector3f& v) {
    float x = std::fabs(v.x), y = std::fabs(v.y), z = std::fabs(v.z);
    if (x >= y && x >= z) return v.x > 0 ? 0 : 1;
    if (y >= z) return v.y > 0 ? 2 : 3;
    return v.z > 0 ? 4 : 5;
}

static Vector3f GetCellSize(float voxelSize) { return {voxelSize, 4 * voxelSize, voxelSize}; }

static uint64_t GetKey(const Vector3f& position, const Vector3f& movement, float voxelSize) {
    const auto cell = [](float coordinate, float size) { return FloatToInt<int32_t>(std::floor(coordinate / size)); };
    const Vector3f size = GetCellSize(voxelSize);
    return HashCell(cell(position.x, size.x), cell(position.y, size.y), cell(position.z, size.z)) ^
           GetMainDirection(movement);
}

struct VoxelKeyHash {
    size_t operator()(uint64_t key) const { return key >> 32; }
};

/// dense_hash_map doesn't use std::allocator_traits, so its allocator needs all these members.
template <class T> struct VoxelMapAllocator : LabelAllocator<T, MemLabel::STL> {
    using LabelAllocator<T, MemLabel::STL>::LabelAllocator;
    using size_type = size_t;
    using difference_type = ptrdiff_t;
    using pointer = T*;
    using const_pointer = const T*;
    using reference = T&;
    using const_reference = const T&;
    template <class U> struct rebind { using other = VoxelMapAllocator<U>; };
    size_type max_size() const { return PTRDIFF_MAX / sizeof(T); }
};

struct VoxelCollisionCache::Map
    : google::dense_hash_map<uint64_t, VoxelCollision, VoxelKeyHash, std::equal_to<uint64_t>,
                             VoxelMapAllocator<std::pair<const uint64_t, VoxelCollision>>> {};

static constexpr int kFarthest = std::numeric_limits<int>::max();

static constexpr size_t kMostCells = 1 << 15; // two megabytes; copying a larger map as it grows takes a long frame

VoxelCollisionCache::VoxelCollisionCache() : m_Map(new Map) {
    m_Map->set_empty_key(HashCell(kFarthest, kFarthest, kFarthest));
}
VoxelCollisionCache::~VoxelCollisionCache() = default;

bool VoxelCollisionCache::Find(const Vector3f& position, const Vector3f& movement, float voxelSize,
                               VoxelCollision& collision) const {
    uint64_t key = GetKey(position, movement, voxelSize);
    if (key == m_Map->empty_key()) return false;
    auto entry = m_Map->find(key);
    if (entry == m_Map->end()) return false;
    collision = entry->second;
    return true;
}

bool VoxelCollisionCache::Insert(const Vector3f& position, const Vector3f& movement, float voxelSize,
                                 const VoxelCollision& collision) {
    uint64_t key = GetKey(position, movement, voxelSize);
    if (key == m_Map->empty_key()) return false;
    if (m_Map->size() >= kMostCells) m_Map->clear_no_resize();
    (*m_Map)[key] = collision;
    return true;
}

float VoxelCollisionCache::GetDistanceToNextCell(const Vector3f& position, const Vector3f& direction, float voxelSize) {
    const auto along = [](float coordinate, float slope, float size) {
        const float inCell = coordinate / size - std::floor(coordinate / size);
        if (slope == 0) return std::numeric_limits<float>::infinity();
        return (slope > 0 ? 1 - inCell : -inCell) * size / slope;
    };
    const Vector3f size = GetCellSize(voxelSize);
    const float toBorder = std::min({along(position.x, direction.x, size.x), along(position.y, direction.y, size.y),
                                     along(position.z, direction.z, size.z)});
    return toBorder + voxelSize / 1000;
}
