#pragma once
#include "Platform/Physics/Pose.h"
#include <cstdint>
#include <memory>
#include <span>

namespace PhysicsKit {

class Scene;
class Shape;

/// All of a cloth that may change while it lives.
struct ClothSettings {
    float thickness = 0.01f;           // m, above 0: the diameter of a particle
    float stretchingStiffness = 1;     // 0 to 1, without 0
    float bendingStiffness = 0;        // 0 to 1
    float damping = 0;                 // 0 to 1
    float friction = 0.5f;             // 0 to 1: Coulomb's coefficient against shapes
    float pressure = 0;                // a closed cloth strives for this multiple of its first volume; 0 for none
    float tearFactor = 1.5f;           // from 1: an edge tears at this multiple of its length, if there is room
    float attachmentTearFactor = 1.5f; // from 1: likewise, a tearable attachment lets go
    float collisionResponse = 0;       // the part of its impacts that bodies feel
    float attachmentResponse = 0.2f;   // 0 to 1: the part of its pull that two-way attachments pass on
    bool useGravity = true;
    bool selfCollision = false;
    bool collides = true;  // with the scene's shapes
    bool isStatic = false; // nothing moves or wakes it

    bool IsValid() const;
    bool operator==(const ClothSettings&) const = default;
};

/// The caller's buffers, which outlive the cloth. It starts from what they hold, and writes them after each step in
/// which it moved. Tearing adds vertices for as long as `positions` has room, and points corners of triangles at them;
/// the triangles keep their number and order.
struct ClothMeshData {
    std::span<Vec3> positions;
    std::span<Vec3> normals; // as many; a triangle (a, b, c) faces along (b - a) x (c - a)
    std::span<uint16_t> indices;
    uint32_t* writtenVertexCount = nullptr; // set by every write, so the caller may clear it to notice the next
};

struct ClothDesc {
    ClothMeshData meshData;
    uint32_t vertexCount = 0;
    float density = 1; // kg/m², above 0
    int group = 0;     // collision group
    ClothSettings settings;
};

/// How far a particle may stray from its constrain position.
struct ClothConstraint {
    float maxDistance = 0; // m; 0 pins it
    float maxDistanceBias =
        0; // towards -1 that ball flattens to a disc across the normal, towards 1 to a line along it
    float collisionSphereRadius = 0;   // it stays out of a sphere, the body under the cloth,
    float collisionSphereDistance = 0; // whose surface lies this far behind the position
};

/// A triangle mesh whose vertices are particles. It steps with its scene, on the thread that simulates that scene, and
/// must not outlive it.
class Cloth {
public:
    /// Whether there are triangles, with indices in range and usable positions.
    static bool IsValidMesh(std::span<const Vec3> positions, std::span<const uint16_t> indices);
    /// Null, with a report, for a description that is not valid.
    static std::unique_ptr<Cloth> Create(Scene& scene, const ClothDesc& desc);
    virtual ~Cloth() = default;

    virtual uint32_t GetNumberOfParticles() const = 0;
    virtual float GetDensity() const = 0;
    virtual void SetSettings(const ClothSettings& settings) = 0;
    virtual void SetExternalAcceleration(const Vec3& acceleration) = 0; // another one than before wakes it

    /// Pins the particles that touch the shape now, until the shape is released.
    virtual void AttachToShape(Shape& shape, bool twoWay, bool tearable) = 0;

    // For a cloth that follows skinning, and can't tear: one element for each particle.
    virtual void SetPositions(std::span<const Vec3> positions) = 0;          // a teleport, to rest
    virtual void SetConstrainPositions(std::span<const Vec3> positions) = 0; // wakes it
    virtual void SetConstrainNormals(std::span<const Vec3> normals) = 0;
    virtual void SetConstrainCoefficients(std::span<const ClothConstraint> coefficients) = 0;

    /// It falls asleep when it has come to rest, and wakes when a shape near it moves, comes or goes.
    virtual bool IsSleeping() const = 0;
    virtual void PutToSleep() = 0;
    virtual void WakeUp() = 0;
};

} // namespace PhysicsKit
