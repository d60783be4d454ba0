#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include "Platform/Physics/Bullet/Contacts/NarrowPhase.h"
#include "Platform/Physics/Bullet/IndexedList.h"

namespace PhysicsKit {

class BulletScene;
class BulletShape;

/// Scripts hear of a Touch as of a Contact, but the two don't push each other: a gun with a kinematic body would hold
/// back the ship that carries it.
enum class PairKind : uint8_t { None, Contact, Touch, Trigger };

/// Two shapes whose fat boxes overlap. `a` is the manifold's first object, and normals point from `b` to `a`. A ray
/// always is `a`, and a mesh or height field always `b`, as is a box beside a hull or a round shape.
struct ShapePair {
    BulletShape* a = nullptr;
    BulletShape* b = nullptr;
    btCollisionAlgorithm* algorithm = nullptr; // owns the manifold; if null, the pair does (a ray, or two spheres)
    btPersistentManifold* manifold = nullptr;
    int listIndex = -1;
    PairKind kind = PairKind::None;
    bool isWanted = true;    // false once groups, triggers or joints have changed and the two no longer meet so
    bool isDisturbed = true; // updated in the next step, even if both actors sleep
    bool isTouching = false;
    bool wasTouching = false; // isTouching in the last step
    float teleported = 0;     // in metres: how far scripts have moved the two against each other since the last step
    float newOverlap = 0;     // the most that has come of it in this step

    bool IsSolidContact() const; // of two things that push each other, not of a wheel's ray
    int GetPointCount() const { return manifold ? manifold->getNumContacts() : 0; }
    void DropPoints() {
        if (manifold) manifold->clearManifold();
    }
    /// Measures the contacts again, and also keeps those that are farther apart by the slack.
    void RefreshPoints(float slack);
};

/// The broad phase of a scene. It keeps the pairs of shapes that are near each other, with the contact points that the
/// narrow phase finds, from step to step.
class ShapePairs {
public:
    explicit ShapePairs(BulletScene& scene);
    ~ShapePairs();

    // Shapes call these about themselves.
    void SearchAround(BulletShape& shape); // after it has a new fat box
    void Refilter(BulletShape& shape);     // after a change of groups, trigger flags or joints
    void Disturb(BulletShape& shape);      // after it was changed between steps: wakes the bodies that it touched
    void FollowTeleport(BulletShape& shape, float distance); // after it was moved so far between steps
    void DropContacts(BulletShape& shape); // after a change of its surface, on which its contact points lay
    void Forget(BulletShape& shape);       // before it is released

    /// Begins a step of this length: finds new pairs, deletes those that have separated, and updates the contact points
    /// of the rest. Pairs of sleeping actors are skipped.
    void Update(float seconds);
    /// How two shapes would interact if they touched.
    PairKind Classify(const BulletShape& a, const BulletShape& b) const;
    const IndexedList<ShapePair>& GetAll() const { return m_Pairs; }

private:
    void FindNewPairs();
    void AddIfNew(BulletShape& first, BulletShape& second);
    void Delete(ShapePair& pair);
    void Separate(ShapePair& pair);
    void UpdateContacts(ShapePair& pair, float seconds);

    BulletScene& m_Scene;
    NarrowPhase m_NarrowPhase;
    IndexedList<ShapePair> m_Pairs;
    std::vector<std::unique_ptr<ShapePair>> m_Spare; // deleted pairs, for reuse
    std::vector<BulletShape*> m_Searchers;           // shapes whose fat boxes are new since the last step
    std::vector<BulletShape*> m_Neighbours;          // scratch of a search
};

} // namespace PhysicsKit
