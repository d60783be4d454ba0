#pragma once
#include "Platform/Physics/Pose.h"
#include <array>
#include <variant>

// The forms that a shape can have, in its own space, which has no scale.
namespace PhysicsKit {

class CookedMesh;
class HeightField;

struct BoxGeometry {
    Vec3 halfExtents; // 0 along an axis makes a flat box
};

struct SphereGeometry {
    float radius = 0;
};

/// A capsule along the y axis.
struct CapsuleGeometry {
    float radius = 0;
    float height = 0;     // of the cylinder between the two half spheres
    bool isSwept = false; // collides as a ray along its axis, from -y to +y, and has no mass: a leg to stand on
};

/// Pulls towards `target` with a force of spring * distance + damper * speed.
struct Spring {
    float spring = 0; // N/m, or Nm/rad
    float damper = 0; // N s/m, or Nm s/rad
    float target = 0;
};

/// A tyre's force in newtons as a function of its slip speed in m/s: it rises from 0 to the extremum, falls to the
/// asymptote and stays there.
struct TireCurve {
    float extremumSlip = 1;
    float extremumValue = 0.02f;
    float asymptoteSlip = 2;
    float asymptoteValue = 0.01f;
    float stiffnessFactor = 1000000; // multiplies both values
};

/// A wheel that rolls freely along z, found by a ray along -y. The shape's origin is the wheel's centre when the
/// suspension is fully compressed. Queries don't see it.
struct WheelGeometry {
    float radius = 1;
    float suspensionTravel = 1;
    Spring suspension; // a target of 0 rests fully extended, one of 1 fully compressed
    TireCurve longitudinal;
    TireCurve lateral;
    float inverseMass = 1;
};

/// Triangle meshes and height fields don't collide with each other.
struct MeshGeometry {
    CookedMesh* mesh = nullptr;
    bool smoothSphereCollisions = false; // spheres roll over shallow edges without a bump
};

/// A height field whose first sample lies at the origin.
struct HeightFieldGeometry {
    HeightField* field = nullptr;
    float heightScale = 1;
    float rowScale = 1;
    float columnScale = 1;
    int materialHighBits = 0; // combined with the seven low bits that a sample stores
    int holeMaterial = -1;    // triangles of this material are left out
};

using Geometry =
    std::variant<BoxGeometry, SphereGeometry, CapsuleGeometry, WheelGeometry, MeshGeometry, HeightFieldGeometry>;

/// The corners of a convex core well inside a shape. Continuous collision detection sweeps it along each step's
/// motion, and ends the motion where it hits.
struct CCDSkeleton {
    static constexpr int kMaxVertices = 10;
    int vertexCount = 0; // 0 for no skeleton
    std::array<Vec3, kMaxVertices> vertices;
};

} // namespace PhysicsKit
