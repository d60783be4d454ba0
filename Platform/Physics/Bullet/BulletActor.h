#pragma once
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Bullet/BulletMath.h"
#include <BulletDynamics/Dynamics/btRigidBody.h>
#include <memory>
#include <optional>
#include <vector>

namespace PhysicsKit {

class BulletJoint;
class BulletScene;
struct Settings;

/// An actor of the kit. BulletActorStep.cpp has what it does in a step, and BulletActor.cpp the rest.
class BulletActor final : public Actor {
public:
    BT_DECLARE_ALIGNED_ALLOCATOR();
    BulletActor(BulletScene& scene, const ActorDesc& desc, uint32_t serialNumber);
    ~BulletActor();

    Scene& GetScene() const override;
    void* GetUserData() const override { return m_UserData; }
    void SetGroup(int group) override;
    bool IsDynamic() const override { return m_Body != nullptr; }
    Shape* CreateShape(const ShapeDesc& desc) override;
    void ReleaseShape(Shape& shape) override;
    std::span<Shape* const> GetShapes() const override { return m_Shapes; }
    const Pose& GetGlobalPose() const override { return m_Pose; }
    void SetGlobalPose(const Pose& pose) override;
    void MoveGlobalPosition(const Vec3& position) override;
    void MoveGlobalOrientation(const Quat& rotation) override;
    Pose GetTargetPose() const override { return m_Body ? m_Body->target.value_or(m_Pose) : m_Pose; }
    BodyDesc SaveBodyToDesc() const override;
    float GetMass() const override { return m_Body ? m_Body->desc.mass : 0; }
    void SetMassProperties(float mass, const Pose& massPose, const Vec3& inertia) override;
    void UpdateMassFromShapes(float totalMass) override;
    void SetDamping(float linear, float angular) override;
    bool UsesGravity() const override { return m_Body && m_Body->desc.useGravity; }
    void SetUseGravity(bool useGravity) override;
    bool IsKinematic() const override { return m_Body && !m_IsSimulated; }
    void SetKinematic(bool isKinematic) override;
    void SetFrozenAxes(int axes) override;
    Vec3 GetLinearVelocity() const override { return FromBullet(GetSolverBody().getLinearVelocity()); }
    Vec3 GetAngularVelocity() const override { return FromBullet(GetSolverBody().getAngularVelocity()); }
    Vec3 GetPointVelocity(const Vec3& point) const override { return FromBullet(GetVelocityAt(ToBullet(point))); }
    void SetLinearVelocity(const Vec3& velocity) override;
    void SetAngularVelocity(const Vec3& velocity) override;
    void AddForce(const Vec3& force, ForceMode mode) override;
    void AddTorque(const Vec3& torque, ForceMode mode) override;
    void AddForceAtPoint(const Vec3& force, const Vec3& point, ForceMode mode) override;
    bool IsSleeping() const override { return !m_IsAwake; }
    void WakeUp() override;

    bool IsSimulated() const { return m_IsSimulated; } // true if forces move it: neither static nor kinematic
    int GetGroup() const { return m_Group; }
    const btTransform& GetTransform() const { return m_Transform; }
    /// The solver's body, whose origin is the centre of mass. Static actors share the scene's immovable one.
    btRigidBody& GetSolverBody() const;
    btVector3 GetVelocityAt(const btVector3& point) const;
    btVector3 GetShiftAt(const btVector3& point) const; // how far this step takes a point of the body, in metres
    Vec3 GetVelocityBeforeStep() const { return m_Body ? m_Body->velocityBeforeStep : Vec3{}; }
    int GetSolverIterations() const { return m_Body->desc.solverIterations; }
    bool WantsToStayAwake() const { return m_Body->desc.wakeCounter > 0; }
    void RefilterShapes();

    // The stages of a body's step, in this order. All but the first three are for bodies that are awake.
    void ReachAhead(float seconds); // lets a body that was pushed, such as a kicked ball, meet the fence beside it
    void BeginStep(float seconds);  // gives a kinematic body the velocity that reaches its target
    void SetAwake(bool isAwake);    // called by Islands; a body that falls asleep stops
    void ApplyForces(float seconds, const btVector3& gravity, const Settings& settings);
    void SetVelocities(const btVector3& velocity, const btVector3& spin); // from the solver
    void Integrate(float seconds, const Settings& settings);

    BulletScene& scene;
    const uint32_t serialNumber; // gives actors the same order in every run, which addresses would not
    int listIndex = -1;          // in the scene's list of bodies or static actors
    std::vector<BulletJoint*> joints;

    // The motion of the centre of mass in this step.
    btVector3 shift = ZeroVector(); // in metres
    btVector3 turn = ZeroVector();  // rotation vector, in radians
    float motionFraction = 1;       // the part of both that continuous collision detection allows

    // For the solver, which sets the shift and turn of simulated bodies.
    btVector3 freeVelocity, freeSpin; // at the end of the step if nothing is in the way
    float steadyInertia = 0;          // extra inertia in kg m^2, see BulletJoint::SteadyActors
    float lastSteadyInertia = 0;      // the one of the step before

private:
    static constexpr float kMaxSpeed = 1e6f; // m/s: keeps impulses finite, whatever the forces
    struct Body {
        BT_DECLARE_ALIGNED_ALLOCATOR();
        BodyDesc desc; // its velocities are not kept up to date: the solver body has them
        btRigidBody solverBody{0, nullptr, nullptr};
        btTransform massTransform;             // desc.massPose
        btVector3 acceleration = ZeroVector(); // sum of the forces for the next step, over the mass
        btVector3 angularAcceleration = ZeroVector();
        std::optional<Pose> target; // where a kinematic body moves in the next step
        Vec3 velocityBeforeStep;
        bool isInertiaStale = false; // set while it is kinematic, when its inertia is not needed
        bool wasPushed = false;      // since the last step
    };
    void ApplyBodyDesc();
    void PlaceAt(const Pose& pose);
    void MoveShapes(const btVector3& expectedMotion);
    bool AcceptsPush(const Vec3& push);
    void HeadForTarget(float seconds);
    bool Advance();
    void UpdateWakeCounter(const Settings& settings);

    bool m_IsAwake = false;
    bool m_IsSimulated = false;
    int m_Group;
    std::unique_ptr<Body> m_Body;
    void* m_UserData;
    Pose m_Pose;
    btTransform m_Transform;      // the same pose, in Bullet's form
    std::vector<Shape*> m_Shapes; // owned
};

} // namespace PhysicsKit
