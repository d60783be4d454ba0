#pragma once
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Physics2D/Contacts/ContactPair2D.h"
#include "Runtime/Physics2D/PhysicsMaterial2D.h"

struct AABB;
namespace Solver2D {
class Body;
class Fixture;
class Shape;
} // namespace Solver2D

/// What becomes of a collider's touching pairs when its fixtures go.
enum class ContactsAfter {
    Dropped, // they end without a message
    Changed  // they go on where the next fixtures touch too, and exit elsewhere
};

/// Shapes in the 2D world, while it is active and enabled. They lie on the body of the nearest Rigidbody2D, here or
/// above, or else on the ground body. Fixtures are never edited: every change builds them anew. A degenerate shape
/// has no fixture, and is not reported.
class Collider2D : public Behaviour {
    ENGINE_CLASS(Collider2D, Behaviour, 53)
public:
    bool IsTrigger() const { return m_IsTrigger; }
    void SetIsTrigger(bool isTrigger);
    Rigidbody2D* GetAttachedRigidbody() const; // null on the ground body, and without fixtures
    bool OverlapPoint(Vector2f worldPoint) const;
    std::span<Solver2D::Fixture* const> GetFixtures() const { return m_Fixtures; }

    /// ignoreRigidbody is one that is about to lose its body.
    void Recreate(ContactsAfter contacts, const Rigidbody2D* ignoreRigidbody = nullptr);
    void TransformChanged(int changes);
    void LayersChanged();

    void ResetToDefaults() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void SetGameObjectMessagesMask(unsigned) override;
    void WillBeDestroyed() override { Deactivate(DeactivateMode::ComponentDestroyed); }

protected:
    /// The body that gets the shapes, and their place on it.
    struct Placement {
        Solver2D::Body& body;
        Matrix4x4f toBody; // from the collider's space to the body's, with all scale and shear
        float skin;        // the radius that rounds polygons and chains

        Vector2f Map(Vector2f point) const {
            const Vector3f mapped = toBody.TransformPoint({point.x, point.y, 0});
            return {mapped.x, mapped.y};
        }
    };
    virtual void Create(const Placement& placement) = 0; // calls CreateFixture for each shape
    void CreateFixture(const Placement& placement, const Solver2D::Shape& shape);

    /// The box of what the game object shows, in its own space. Returns false, with a zero box, if it shows nothing.
    bool GetBoundsToFit(AABB& bounds) const;

    void JoinManager() override { Recreate(ContactsAfter::Dropped); }
    void LeaveManager() override { DestroyFixtures(ContactsAfter::Dropped); }

private:
    friend class CollisionListener2D;
    Placement CalculateBodyTransform(const Rigidbody2D* ignoreRigidbody) const;
    void DestroyFixtures(ContactsAfter contacts);
    bool HasMovedOnBody() const;

    PPtr<PhysicsMaterial2D> m_Material;
    bool m_IsTrigger = false;
    Vector<Solver2D::Fixture*, MemLabel::DynamicArray> m_Fixtures; // all on one body
    Matrix4x4f m_ToBody;                                           // the place that they were made for
    ContactPairList2D m_ContactPairs;
};
