#include "Runtime/Physics2D/Contacts/ContactFilter2D.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Solver2D/Dynamics/Body.h"

bool ContactFilter2D::ShouldCollide(const Solver2D::Fixture& a, const Solver2D::Fixture& b) {
    if (!a.GetBody().IsDynamic() && !b.GetBody().IsDynamic() && !a.IsSensor() && !b.IsSensor()) return false;
    const auto& colliderA = *static_cast<Collider2D*>(a.GetUserData());
    const auto& colliderB = *static_cast<Collider2D*>(b.GetUserData());
    if (!colliderA.IsEnabled() || !colliderB.IsEnabled()) return false;
    return !GetPhysics2DSettings().GetIgnoreLayerCollision(colliderA.GetGameObject()->GetLayer(),
                                                           colliderB.GetGameObject()->GetLayer());
}
