#pragma once
#include "Runtime/Objects/NamedObject.h"

/// The surface of 2D colliders, which read it when they create their fixtures.
class PhysicsMaterial2D : public NamedObject {
    ENGINE_CLASS(PhysicsMaterial2D, NamedObject, 62)
public:
    static constexpr float kDefaultFriction = 0.4f;

    float friction = kDefaultFriction; // a contact uses the geometric mean of both sides
    float bounciness = 0;              // a contact uses the larger value

    void ResetToDefaults() override;
    void CheckConsistency() override;
};
