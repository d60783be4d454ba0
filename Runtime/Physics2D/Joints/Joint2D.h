#pragma once
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include <optional>

namespace Solver2D {
class Joint;
struct JointDef;
} // namespace Solver2D

/// Joins the body of its game object (A) to that of the connected rigid body, or else to the ground (B). The solver's
/// joint is never edited: every change builds it anew. It is destroyed with either body, and isn't rebuilt when only
/// the connected one comes back.
class Joint2D : public Behaviour {
    ENGINE_CLASS(Joint2D, Behaviour, 230)
public:
    Solver2D::Joint* GetJoint() const { return m_Joint; }

    // The saved state is the angle that the bodies had to each other when they were first joined.
    void Cleanup(bool forgetSavedState);
    void Recreate(bool forgetSavedState);

    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void WillBeDestroyed() override { Deactivate(DeactivateMode::ComponentDestroyed); }

protected:
    virtual void Create() = 0; // called only while both bodies exist
    void FinalizeCreateJoint(Solver2D::JointDef& definition);
    float GetReferenceAngle();

    void JoinManager() override { Recreate(false); }
    void LeaveManager() override { Cleanup(false); }

    PPtr<Rigidbody2D> m_ConnectedRigidBody;

private:
    Solver2D::Body* GetBodyA() const; // null when that rigid body is missing or inactive
    Solver2D::Body* GetBodyB() const;

    bool m_CollideConnected = false;
    Solver2D::Joint* m_Joint = nullptr;
    std::optional<float> m_ReferenceAngle;
};
