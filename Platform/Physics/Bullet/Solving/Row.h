#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include "Platform/Physics/Joint.h"
#include <vector>

class btRigidBody;

namespace PhysicsKit {

/// One degree of freedom between two bodies, in world space. Its speed is how fast `b` moves against `a`:
///     linear . (vB - vA) + angularB . wB - angularA . wA
struct Jacobian {
    btRigidBody* a;
    btRigidBody* b;
    btVector3 linear, angularA, angularB;

    /// Along a unit direction, between a point of each body.
    static Jacobian Along(btRigidBody& a, const btVector3& pointA, btRigidBody& b, const btVector3& pointB,
                          const btVector3& direction);
    static Jacobian About(btRigidBody& a, btRigidBody& b, const btVector3& axis);
    Jacobian operator-() const { return {a, b, -linear, -angularA, -angularB}; }
    float GetSpeed() const;
};

/// What joints and wheels ask of the solver: an impulse within limits that makes
///     speed + softness * impulse = targetSpeed
struct Row {
    Jacobian jacobian;
    float* impulse; // the last step's, to start from; then this step's
    float targetSpeed = 0;
    float correctionSpeed = 0; // more of it, which moves the bodies in this step but isn't theirs to keep
    float softness = 0;
    float minImpulse = -kUnlimited;
    float maxImpulse = kUnlimited;
    bool isLimit = false; // it has no say until its impulse is needed
};

/// Writes the rows of one step. Each `error` grows with the speed of its Jacobian. A row that isn't needed in this step
/// is left out, and its impulse set to 0.
class RowWriter {
public:
    RowWriter(std::vector<Row>& rows, float seconds) : m_Rows(rows), m_Seconds(seconds) {}
    float GetSeconds() const { return m_Seconds; }
    /// From now on, bodies keep the speed at which the error of a lock is closed.
    void DragAlong() { m_DragsAlong = true; }

    void Add(const Row& row) { m_Rows.push_back(row); }
    /// Holds the error at 0. What turns leaves the Jacobian's straight line on an arc, which takes the arc speed.
    void Lock(const Jacobian& jacobian, float error, float& impulse, float arcSpeed = 0);
    /// Holds the error at or below 0.
    void Limit(const Jacobian& jacobian, float error, const JointLimit& limit, float& impulse);
    /// An implicit spring towards error 0 and damper towards `speed`, with a force within these bounds.
    void Spring(const Jacobian& jacobian, float error, float speed, float stiffness, float damping, float minForce,
                float maxForce, float& impulse);
    void Motor(const Jacobian& jacobian, float speed, float minForce, float maxForce, float& impulse);

private:
    std::vector<Row>& m_Rows;
    float m_Seconds;
    bool m_DragsAlong = false;
};

} // namespace PhysicsKit
