#pragma once
#include "Platform/Physics/Pose.h"
#include <cstddef>
#include <cstdint>
#include <span>

// Cooking turns vertices into collision meshes. It may run on any thread. The cooked bytes are valid in this process
// only, and not meant to be stored.
namespace PhysicsKit {

class Stream {
public:
    virtual ~Stream() = default;
    virtual bool ReadBuffer(void* destination, size_t size) = 0; // reads all, or returns false and reads nothing
    virtual void StoreBuffer(const void* source, size_t size) = 0;
};

/// A triangle mesh or a convex hull, which any number of shapes may share.
class CookedMesh {
public:
    /// Reads a cooked mesh. Returns null if the stream holds no mesh of that kind.
    static CookedMesh* Create(Stream& stream, bool convex);
    /// Drops the creator's reference. The mesh is deleted with the last shape that uses it.
    virtual void Release() = 0;
    virtual bool IsConvex() const = 0;

protected:
    ~CookedMesh() = default;
};

// Both report what is wrong, write nothing and return false if they fail.

/// The front of a triangle (a, b, c) faces along (b - a) x (c - a), or the other way with `flipNormals`.
bool CookTriangleMesh(std::span<const Vec3> vertices, std::span<const uint16_t> indices, bool flipNormals,
                      Stream& stream);
/// The hull of the points, which may lie in one plane but not on one line.
bool CookConvexMesh(std::span<const Vec3> points, Stream& stream);

} // namespace PhysicsKit
