#pragma once
#include "Platform/Physics/Bullet/Contacts/CorrectedContacts.h"
#include <BulletCollision/CollisionShapes/btConcaveShape.h>

namespace PhysicsKit {

/// A mesh or height field without the triangles on which a side of a box or a hull lies. These need no GJK, which would
/// take a raft on fine ground most of its time, so the contacts take them on their way to Bullet.
class RemainingTriangles final : public btConcaveShape {
public:
    RemainingTriangles(const btCollisionShape& mesh, CorrectedContacts& contacts)
        : m_Mesh(static_cast<const btConcaveShape&>(mesh)),
          m_Contacts(contacts) {
        m_shapeType = mesh.getShapeType();
        setMargin(mesh.getMargin());
    }
    void processAllTriangles(btTriangleCallback* callback, const btVector3& low, const btVector3& high) const override {
        struct Sieve final : btTriangleCallback {
            CorrectedContacts& contacts;
            btTriangleCallback& bullet;
            Sieve(CorrectedContacts& taking, btTriangleCallback& others) : contacts(taking), bullet(others) {}
            void processTriangle(btVector3* corners, int part, int index) override {
                if (!contacts.TakeTriangle(corners, index)) bullet.processTriangle(corners, part, index);
            }
        } sieve(m_Contacts, *callback);
        m_Mesh.processAllTriangles(&sieve, low, high);
    }

    // Required by the base classes.
    void getAabb(const btTransform& pose, btVector3& low, btVector3& high) const override {
        m_Mesh.getAabb(pose, low, high);
    }
    const btVector3& getLocalScaling() const override { return m_Mesh.getLocalScaling(); }
    const char* getName() const override { return "RemainingTriangles"; }
    void setLocalScaling(const btVector3&) override {}
    void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }

private:
    const btConcaveShape& m_Mesh;
    CorrectedContacts& m_Contacts;
};

} // namespace PhysicsKit
