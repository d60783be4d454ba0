#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Vector4.h"

class GameObject;

/// A source of wind for particles and vegetation, placed by its game object's transform. It blows while its node is in
/// GetWindZones(). A force is (x, y, z) in world space, with the amount of turbulence in w.
struct WindZone {
    enum Mode : int { kDirectional, kSpherical };

    GameObject* gameObject = nullptr;
    int mode = kDirectional; // blows along the transform's z axis; with any other value, outwards from its position
    float radius = 0;        // reach of a spherical zone
    float mainStrength = 0;
    float turbulence = 0;
    float pulseMagnitude = 0; // strength of the gusts, relative to mainStrength
    float pulseFrequency = 0;
    MemberList<WindZone>::Node node{this};

    Vector4f ComputeForce(const AABB& bounds, float time) const;
};

using WindZoneList = MemberList<WindZone>;
WindZoneList& GetWindZones();

/// The sum of all zones' forces on what fills the bounds, at this moment.
Vector4f ComputeWindForceAtPoint(WindZoneList& zones, const AABB& bounds);
