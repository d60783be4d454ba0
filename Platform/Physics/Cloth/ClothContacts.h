#pragma once
#include "Platform/Physics/Cloth/Fabric.h"

namespace PhysicsKit {

class Actor;
class ClothAttachments;
class Scene;
class Shape;

/// Collides particles with the scene's shapes. Once a step, each particle gets the tangent planes of the shapes that it
/// may reach (speculative contacts); the substeps only keep it in front of those planes.
class ClothContacts {
public:
    /// Comes first in a step. Returns true if the shapes near the cloth have changed or moved since the last call.
    bool FindShapes(const Scene& scene, int group, const Fabric& fabric, float radius, float seconds);
    void FindPlanes(const Fabric& fabric, const ClothAttachments& attachments, float radius, float seconds);
    /// Called in each substep. `secondsLeft` is the rest of the step after it.
    void Project(Fabric& fabric, float friction, float substep, float secondsLeft);
    /// Passes `response` of the particles' momentum to the bodies that they hit.
    void PushBodies(const Fabric& fabric, float response, const Vec3& gravity, float substep, int substeps);

private:
    struct Neighbour {
        Shape* shape;
        Actor* actor;
        Pose pose, lastPose; // after this step's motion, and after the last one's
        size_t firstContact = 0, endContact = 0;
    };
    static Vec3 GetSurfaceVelocity(const Neighbour& neighbour, const Vec3& point, float seconds);
    struct Contact {
        bool HasPushed() const;

        uint16_t particle;
        Vec3 point, normal;  // the tangent plane at the end of the step
        float approachSpeed; // speed at which the plane gets there, along its normal
        Vec3 surfaceVelocity;
        Vec3 particleVelocity;  // before the step
        Vec3 displacement = {}; // sum of the corrections that this contact has made in the step
    };

    /// What the contacts with one body did to the cloth in a step.
    struct Push {
        float clothMass = 0;
        Vec3 clothMomentum; // before the step
        Vec3 impulse;
        bool isSqueezing = false; // some of the cloth was pushed against another shape
    };
    Push SumPush(std::span<const Contact> contacts, const Fabric& fabric, float substep) const;
    float GetShareOfBody(const Push& push, const Actor& body, float response, float fallSpeed, int substeps) const;
    std::span<const Contact> GetContacts(const Neighbour& first, const Neighbour& last) const {
        return std::span(m_Contacts).subspan(first.firstContact, last.endContact - first.firstContact);
    }

    std::vector<Shape*> m_Found;
    std::vector<Neighbour> m_Neighbours, m_LastNeighbours; // an actor's shapes stand together
    std::vector<Contact> m_Contacts;
    Vec3 m_HolderVelocity; // of what the cloth is attached to; contacts and impacts are judged relative to it
    std::vector<Vec3> m_Displacements; // scratch of PushBodies: what all contacts did to each particle
};

} // namespace PhysicsKit
