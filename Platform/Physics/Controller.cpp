/*
 * Moves characters as capsules on kinematic actors. The manager owns the controllers, and each
 * controller releases its actor when it is destroyed. Move hands the description, footing and last
 * way to a WalkingCapsule, which works out the motion, and then stores the results for the next
 * call.
 */
#include "Platform/Physics/Controller.h"
#include "Platform/Physics/Actor.h"
#include "Platform/Physics/Refusal.h"
#include "Platform/Physics/Scene.h"
#include "Platform/Physics/Shape.h"
#include "Platform/Physics/WalkingCapsule.h"
#include <cassert>

namespace PhysicsKit {

static ShapeDesc MakeShapeDesc(const ControllerDesc& desc) {
    return {.geometry = CapsuleGeometry{desc.radius, desc.height},
            .localPose = {},
            .group = desc.group,
            .isCarriedBy = desc.isCarriedBy,
            .userData = desc.userData,
            .userID = desc.userID};
}

// Tests the very shape description that the controller will use, so the shape's own rules decide
// on radius and height.
static bool IsValid(const ControllerDesc& desc) {
    return MakeShapeDesc(desc).IsValid() && IsUsable(desc.position) && IsUsableSize(desc.skinWidth) &&
           IsUsableSize(desc.stepOffset) && IsUsableSize(desc.slopeLimit);
}

// Returns null if the description is refused. Otherwise the manager keeps ownership, and the
// pointer holds until ReleaseController or the end of the manager.
Controller* ControllerManager::CreateController(Scene& scene, const ControllerDesc& desc) {
    if (!Require(IsValid(desc), "A character controller was not created: its position, size, skin width, step offset "
                                "or slope limit is negative, infinite or NaN."))
        return nullptr;
    BodyDesc body;
    body.isKinematic = true;
    // The results are dereferenced at once, which is why the description is checked before
    // anything is created.
    Actor& actor = *scene.CreateActor({.pose = {desc.position, {}}, .body = &body});
    return m_Controllers.emplace_back(std::make_unique<Controller>(*actor.CreateShape(MakeShapeDesc(desc)), desc))
        .get();
}

void ControllerManager::ReleaseController(Controller& controller) {
    auto place = std::ranges::find(m_Controllers, &controller, &std::unique_ptr<Controller>::get);
    assert(place != m_Controllers.end());
    m_Controllers.erase(place);
}

// The scene has to be alive still, because the actor is released through it.
Controller::~Controller() { m_Shape.GetActor().GetScene().ReleaseActor(m_Shape.GetActor()); }

void Controller::SetPosition(const Vec3& position) {
    m_Shape.GetActor().SetGlobalPose({position, {}});
    m_Desc.position = m_Shape.GetActor().GetGlobalPose().position; // unchanged if the kit refused the new one
    // What the character stood on at the old place doesn't apply to the new one.
    m_Footing = {};
}

// The whole description is checked before the first change, so a refused one leaves the controller
// as it was.
void Controller::SetDesc(const ControllerDesc& desc) {
    if (!Require(IsValid(desc), "A character controller was not changed: its new position, size, skin width, step "
                                "offset or slope limit is negative, infinite or NaN."))
        return;
    m_Desc = desc;
    m_Shape.SetGeometry(CapsuleGeometry{desc.radius, desc.height});
    m_Shape.GetActor().SetGlobalPose({desc.position, {}});
}

uint32_t Controller::Move(const Vec3& displacement, uint32_t groups, float minDistance) {
    // Cleared before the early returns, so that a refused or tiny motion doesn't leave the hits of
    // an earlier call behind.
    m_Hits.clear();
    if (!Require(IsUsable(displacement), "A character controller's motion is infinite or NaN, and was ignored."))
        return 0;
    if (Length(displacement) < minDistance) return 0;
    const QueryFilter filter{.groups = groups, .skipTriggers = true, .asker = &m_Shape, .isIgnored = m_Desc.isCarried};
    WalkingCapsule capsule(m_Shape.GetActor().GetScene(), m_Desc, filter, m_Footing, m_LastWay);
    const uint32_t flags = capsule.Move(displacement, minDistance, m_Hits);
    SetPosition(capsule.GetPosition());
    // Has to follow SetPosition, which clears the footing.
    m_Footing = capsule.GetFooting();
    m_LastWay = capsule.GetWay();
    return flags;
}

} // namespace PhysicsKit
