#pragma once
#include "Platform/Physics/Pose.h"
#include <cstdint>
#include <memory>
#include <span>

namespace PhysicsKit {

class Scene;
class Shape;

/// The properties of a cloth that can change while it lives.
struct ClothSettings {
    float thickness = 0.01f;           // diameter of a particle in metres, above 0
    float stretchingStiffness = 1;     // above 0, up to 1
    float bendingStiffness = 0;        // 0 to 1
    float damping = 0;                 // 0 to 1
    float friction = 0.5f;             // 0 to 1: Coulomb's coefficient against shapes
    float pressure = 0;                // a closed cloth is inflated to this multiple of its first volume; 0 for none
    float tearFactor = 1.5f;           // edges tear at this multiple of their length, at least 1, while there is room
    float attachmentTearFactor = 1.5f; // tearable attachments let go when edges reach this multiple, at least 1
    float collisionResponse = 0;       // 0 or more: the part of the cloth's momentum that it passes to bodies it hits
    float attachmentResponse = 0.2f;   // 0 to 1: the part of its pull that two-way attachments pass to their bodies
    bool useGravity = true;
    bool selfCollision = false;
    bool collides = true;  // with the scene's shapes
    bool isStatic = false; // it stands still, whatever acts on it

    bool IsValid() const;
    bool operator==(const ClothSettings&) const = default;
};

/// The caller's buffers, which have to outlive the cloth. The cloth starts from their contents, and writes them at the
/// end of each step in which it has moved. Tearing adds vertices while `positions` has room, and makes corners of
/// triangles refer to them; the triangles keep their number and order.
struct ClothMeshData {
    std::span<Vec3> positions;
    std::span<Vec3> normals; // as many as positions; a triangle (a, b, c) faces along (b - a) x (c - a)
    std::span<uint16_t> indices;
    uint32_t* writtenVertexCount = nullptr; // set whenever the buffers are written; the caller may reset it to 0
};

struct ClothDesc {
    ClothMeshData meshData;
    uint32_t vertexCount = 0; // at first; the rest of the buffers is room for tears
    float density = 1;        // kg/m², above 0
    int group = 0;            // collision group
    ClothSettings settings;
};

/// Where a particle may be, relative to its constrain position and constrain normal. Lengths are in metres.
struct ClothConstraint {
    /// Radius of a ball that the particle can't leave. 0 pins it to the constrain position.
    float maxDistance = 0;
    /// Flattens that ball: -1 makes it a disc across the normal, 0 keeps it, 1 makes it a line along the normal.
    float maxDistanceBias = 0;
    /// The particle also stays outside a sphere that stands for the body under the cloth.
    float collisionSphereRadius = 0;
    float collisionSphereDistance = 0; // from the constrain position back to the sphere's surface
};

/// A triangle mesh whose vertices are particles. It steps with its scene, on the thread that simulates that scene, and
/// must not outlive it.
class Cloth {
public:
    /// Returns true if there are triangles, all of whose indices are in range, and all positions are usable.
    static bool IsValidMesh(std::span<const Vec3> positions, std::span<const uint16_t> indices);
    /// Returns null, with a report, for a description that is not valid.
    static std::unique_ptr<Cloth> Create(Scene& scene, const ClothDesc& desc);
    virtual ~Cloth() = default;

    virtual uint32_t GetNumberOfParticles() const = 0;
    virtual float GetDensity() const = 0;
    virtual void SetSettings(const ClothSettings& settings) = 0;
    virtual void SetExternalAcceleration(const Vec3& acceleration) = 0; // a change wakes the cloth

    /// Pins the particles that touch the shape now, until the shape is released.
    virtual void AttachToShape(Shape& shape, bool twoWay, bool tearable) = 0;

    // For cloth that follows a skinned mesh, and has no room to tear. Each span has one element for each particle.
    virtual void SetScale(float scale) = 0; // relative to the mesh, above 0; a change scales the cloth about the origin
    virtual void SetPositions(std::span<const Vec3> positions) = 0;          // teleports them, with no velocity
    virtual void SetConstrainPositions(std::span<const Vec3> positions) = 0; // wakes the cloth
    virtual void SetConstrainNormals(std::span<const Vec3> normals) = 0;
    virtual void SetConstrainCoefficients(std::span<const ClothConstraint> coefficients) = 0;

    /// A cloth falls asleep when it has come to rest, and wakes when a shape near it moves, appears or disappears.
    virtual bool IsSleeping() const = 0;
    virtual void PutToSleep() = 0;
    virtual void WakeUp() = 0;
};

} // namespace PhysicsKit
