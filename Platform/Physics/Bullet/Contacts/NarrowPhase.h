#pragma once
#include "Platform/Physics/Bullet/Contacts/CorrectedContacts.h"
#include "Platform/Physics/Bullet/Contacts/FaceContacts.h"
#include <BulletCollision/CollisionDispatch/btCollisionDispatcher.h>
#include <BulletCollision/CollisionDispatch/btDefaultCollisionConfiguration.h>
#include <memory>

namespace PhysicsKit {

struct ShapePair;

/// Finds the contact points of pairs. Bullet's algorithms do most of it; two spheres, and rays, are solved here.
class NarrowPhase {
public:
    NarrowPhase();
    ~NarrowPhase(); // keeps its pools for the next scene
    static void FreeSparePools();

    /// Updates the contact points for a step of this length. Those that were there before keep their impulses.
    void UpdatePoints(ShapePair& pair, float seconds);
    void Release(ShapePair& pair); // frees what UpdatePoints has given to the pair

private:
    /// Bullet takes points for one if they are nearer than a part of the smaller shape's length. On a long pole, that
    /// would be both corners of an end, and the pole roll off the two points that are left.
    class Dispatcher final : public btCollisionDispatcher {
    public:
        using btCollisionDispatcher::btCollisionDispatcher;
        btPersistentManifold* getNewManifold(const btCollisionObject* a, const btCollisionObject* b) override;
    };

    void Collide(ShapePair& pair);
    void FindOverlap(ShapePair& pair, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b);
    void CollideFaces(ShapePair& pair, const btCollisionObjectWrapper& a, const btCollisionObjectWrapper& b);
    btManifoldPoint& GetOnlyPoint(ShapePair& pair);
    void CollideSpheres(ShapePair& pair, float seconds);
    void CollideRay(ShapePair& pair);

    std::unique_ptr<btDefaultCollisionConfiguration> m_Pools;
    Dispatcher m_Dispatcher;
    CorrectedContacts::Scratch m_Scratch;
    FaceContacts m_FaceContacts;
};

} // namespace PhysicsKit
