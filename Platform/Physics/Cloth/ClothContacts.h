#pragma once
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

class ClothAttachments;
class Scene;
class Shape;

/// Particles against the scene's shapes. Once a step each particle finds the tangent planes of the shapes within its
/// reach (speculative contacts); the substeps only keep it in front of them.
class ClothContacts {
public:
    /// Comes first in a step. True if the shapes near the cloth, or their poses, are not those of the last call.
    bool FindShapes(const Scene& scene, int group, const Fabric& fabric, float radius, float seconds);
    void FindPlanes(const Fabric& fabric, const ClothAttachments& attachments, float radius, float seconds);
    /// `secondsLeft` of the step remain after this substep.
    void Project(Fabric& fabric, float friction, float substep, float secondsLeft);
    void PushBodies(const Fabric& fabric, float response, float substep) const;

private:
    struct Neighbour {
        Shape* shape;
        Pose pose;
        size_t firstContact = 0, endContact = 0;
    };
    struct Contact {
        uint16_t particle;
        Vec3 point, normal;  // of the plane, at the end of the step
        float approachSpeed; // of the plane along its normal
        Vec3 surfaceVelocity;
        Vec3 displacement; // of the particle by this contact, so far
    };

    std::vector<Shape*> m_Found;
    std::vector<Neighbour> m_Neighbours;
    std::vector<Contact> m_Contacts;
};

} // namespace PhysicsKit
