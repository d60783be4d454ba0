#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Navigation/UprightCylinder.h"
#include "Runtime/Objects/Behaviour.h"

struct CarveShape;

/// Something in the agents' way. It has one of two roles: a cylinder that they steer around as they come near, or, with
/// m_Carve, a box that is cut out of the mesh, so that their paths lead around it. What stands still should carve, as
/// agents may get caught between a cylinder and a wall.
class NavMeshObstacle : public Behaviour {
    ENGINE_CLASS(NavMeshObstacle, Behaviour, 208)
public:
    int GetCrowdHandle() const { return m_CrowdHandle; } // -1 while it carves, or there is no mesh
    UprightCylinder ObstacleShape() const;               // in world units

    // For the manager and the carving tracker
    void UpdateCarveState(); // takes the role that m_Carve names
    void RemoveCrowdObstacle();
    bool NeedsRecarve() const;
    CarveShape TakeCarveSnapshot();

    void TransformChanged(int changes);
    void VelocityChanged(const Vector3f& velocity);
    unsigned GetWantedMessagesMask() const override { return kWantsOnDidVelocityChange; }
    void AwakeAfterLoad(AwakeMode mode) override;
    void CheckConsistency() override;
    void ResetToDefaults() override;
    void ResetFromContext() override;

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    void AddCrowdObstacle();
    void PushToCrowd();

    UprightCylinder m_Shape;   // before scaling
    float m_MoveThreshold = 0; // how far it or its corners may move before it is carved again
    bool m_Carve = false;

    int m_ManagerIndex = -1, m_CrowdHandle = -1, m_CarvingIndex = -1;

    // At the last carve, and what has happened since
    Vector3f m_CarvedPosition, m_CarvedScale;
    Quaternionf m_CarvedRotation;
    float m_CarvedSqrExtents = 0;
    int m_Changes = 0; // TransformChange bits
    bool m_MustCarve = true;
};
