#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include "Platform/Physics/Joint.h"
#include <cassert>
#include <vector>

class btRigidBody;

namespace PhysicsKit {

/// One degree of freedom between two bodies, in world space. Its speed is that of `b` relative to `a`:
///     linear . (vB - vA) + angularB . wB - angularA . wA
struct Jacobian {
    btRigidBody* a;
    btRigidBody* b;
    btVector3 linear, angularA, angularB;

    /// For moves along a unit direction, of a point of `b` relative to a point of `a`.
    static Jacobian Along(btRigidBody& a, const btVector3& pointA, btRigidBody& b, const btVector3& pointB,
                          const btVector3& direction);
    /// For turns about an axis, whose length scales the speed.
    static Jacobian About(btRigidBody& a, btRigidBody& b, const btVector3& axis);
    Jacobian operator-() const { return {a, b, -linear, -angularA, -angularB}; }
    float GetSpeed() const;
};

/// A move and a turn of one body relative to another one. The turn is a rotation vector.
struct Shift {
    btVector3 move = ZeroVector();
    btVector3 turn = ZeroVector();
};

/// What joints and wheels ask of the solver: an impulse within limits that gives
///     speed + softness * impulse = targetSpeed
struct Row {
    Jacobian jacobian;
    float* impulse; // in: the last step's, as a first guess; out: this step's. It has to outlive the step.
    float targetSpeed = 0;
    float correctionSpeed = 0; // added to the target to move the bodies in this step, but not to the speed they keep
    float softness = 0;        // compliance: 0 is rigid
    float minImpulse = -kUnlimited;
    float maxImpulse = kUnlimited;
    bool isLimit = false;  // one-sided: until it takes an impulse, the bodies may go on towards it
    float bounceSpeed = 0; // 0 or less: a limit adds it to the target once it has stopped the bodies
};

/// Appends the rows of one step to a list. An `error` is a distance in metres or an angle in radians that changes at
/// the speed of its Jacobian. A row that would do nothing in this step is left out, and its impulse set to 0.
class RowWriter {
public:
    RowWriter(std::vector<Row>& rows, float seconds) : m_Rows(rows), m_Seconds(seconds) { assert(seconds > 0); }
    float GetSeconds() const { return m_Seconds; }
    /// Tells later rows how scripts have moved the second body relative to the first one since the last step. Locks and
    /// limits close that gap at once, which gives the bodies no speed.
    void FollowTeleport(const Shift& teleport) { m_Teleport = teleport; }
    /// Returns how much scripts have added to a Jacobian's error since the last step.
    float GetTeleport(const Jacobian& jacobian) const;

    /// Returns how much of implicit integration a spring needs to be stable, from 0 to 1. It takes energy from each
    /// swing, so that slow springs get hardly any.
    float GetImplicitPart(float stiffness, float inverseMass) const;

    void Add(const Row& row) { m_Rows.push_back(row); }
    void Lock(const Jacobian& jacobian, float error, float& impulse); // holds the error at 0
    /// Holds the error at or below 0, as hard or as softly as the limit says. Bodies that swing on it leave the tangent
    /// to their arc at `speedOffTangent`, along the Jacobian.
    void Limit(const Jacobian& jacobian, float error, const JointLimit& limit, float& impulse,
               float speedOffTangent = 0);
    /// Pulls towards an error of 0 and towards `speed`, with a force within these bounds. It is stable for any
    /// stiffness and damping.
    void Spring(const Jacobian& jacobian, float error, float speed, float stiffness, float damping, float minForce,
                float maxForce, float& impulse);
    /// Pulls the Jacobian's speed towards `speed`, with a force within these bounds.
    void Motor(const Jacobian& jacobian, float speed, float minForce, float maxForce, float& impulse);

private:
    std::vector<Row>& m_Rows;
    float m_Seconds;
    Shift m_Teleport; // zero if no script moves the joint
};

} // namespace PhysicsKit
