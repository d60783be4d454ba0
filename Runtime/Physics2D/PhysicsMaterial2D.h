#pragma once
#include "Runtime/Objects/NamedObject.h"

/// The surface of 2D colliders, which read it when they create their fixtures.
class PhysicsMaterial2D : public NamedObject {
    ENGINE_CLASS(PhysicsMaterial2D, NamedObject, 62)
public:
    static constexpr float kDefaultFriction = 0.4f;

    float friction = kDefaultFriction; // a contact uses the geometric mean of both sides
    /// A contact uses the larger value. Impacts slower than m_VelocityThreshold of Physics2DSettings don't bounce: a
    /// ball that meets a wall at a flat angle stays on it.
    float bounciness = 0;

    void ResetToDefaults() override;
    void CheckConsistency() override;
};
