#pragma once
#include "Platform/Physics/Bullet/BulletMath.h"
#include "Platform/Physics/Bullet/Solving/IndexedList.h"
#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btDefaultCollisionConfiguration.h>

namespace PhysicsKit {

class BulletScene;
class BulletShape;

enum class PairKind : uint8_t { None, Contact, Trigger };

/// Two shapes whose fat boxes overlap. A ray, or else a convex shape, comes first: `a` is the manifold's first object,
/// and the normals point from `b` to it.
struct ShapePair {
    BulletShape* a = nullptr;
    BulletShape* b = nullptr;
    btCollisionAlgorithm* algorithm = nullptr; // it owns the manifold; a ray has none, and the pair owns it
    btPersistentManifold* manifold = nullptr;
    int listIndex = -1;
    PairKind kind = PairKind::None;
    bool isWanted = true;    // the filters still give this kind
    bool isDisturbed = true; // it needs a new look even if both actors sleep
    bool isTouching = false;
    bool wasTouching = false; // as last reported

    int GetPointCount() const { return manifold ? manifold->getNumContacts() : 0; }
};

/// The broad and the narrow phase of a scene.
class ShapePairs {
public:
    explicit ShapePairs(BulletScene& scene);
    ~ShapePairs(); // when no pair is left
    static void FreeSparePools();

    void SearchAround(BulletShape& shape); // it has a new fat box
    void Refilter(BulletShape& shape);     // it may now meet other shapes, or meet them in another way
    void Disturb(BulletShape& shape);      // it was moved from outside: what it touched wakes
    void DropContacts(BulletShape& shape); // its cached points no longer lie on it
    void Forget(BulletShape& shape);       // it is being released

    /// Finds new pairs, deletes those that have parted and said so, and updates the points of those that are awake.
    void Update();
    PairKind Classify(const BulletShape& a, const BulletShape& b) const;
    const IndexedList<ShapePair>& GetAll() const { return m_Pairs; }

private:
    void FindNewPairs();
    void AddIfNew(BulletShape& first, BulletShape& second);
    void Delete(ShapePair& pair);
    void Collide(ShapePair& pair);
    void CollideRay(ShapePair& pair);

    BulletScene& m_Scene;
    std::unique_ptr<btDefaultCollisionConfiguration> m_Pools;
    btCollisionDispatcher m_Dispatcher;
    IndexedList<ShapePair> m_Pairs;
    std::vector<std::unique_ptr<ShapePair>> m_Spare;
    std::vector<BulletShape*> m_Searchers;
};

} // namespace PhysicsKit
