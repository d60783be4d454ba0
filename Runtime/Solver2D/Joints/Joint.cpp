/*
 * Turns a joint definition into an object of the matching class and destroys it again as that
 * class. Both ways go through WithClassOf, so the type alone decides which class is meant, and a
 * definition's type must fit its actual struct. Create only builds the joint: the world links it
 * to its bodies.
 */
#include "Runtime/Solver2D/Joints/Joint.h"
#include "Runtime/Solver2D/Base/BlockAllocator.h"
#include "Runtime/Solver2D/Base/Log.h"
#include "Runtime/Solver2D/Joints/DistanceJoint.h"
#include "Runtime/Solver2D/Joints/FrictionJoint.h"
#include "Runtime/Solver2D/Joints/GearJoint.h"
#include "Runtime/Solver2D/Joints/MotorJoint.h"
#include "Runtime/Solver2D/Joints/MouseJoint.h"
#include "Runtime/Solver2D/Joints/PrismaticJoint.h"
#include "Runtime/Solver2D/Joints/PulleyJoint.h"
#include "Runtime/Solver2D/Joints/RevoluteJoint.h"
#include "Runtime/Solver2D/Joints/RopeJoint.h"
#include "Runtime/Solver2D/Joints/WeldJoint.h"
#include "Runtime/Solver2D/Joints/WheelJoint.h"

namespace Solver2D {

/// Calls visit.operator()<Class>() with the class of that type, if there is one.
static void WithClassOf(JointType type, auto visit) {
    // A new joint type needs a case here: without one, Create would return null and Destroy would
    // free nothing.
    switch (type) {
    case JointType::Revolute: return visit.template operator()<RevoluteJoint>();
    case JointType::Prismatic: return visit.template operator()<PrismaticJoint>();
    case JointType::Distance: return visit.template operator()<DistanceJoint>();
    case JointType::Pulley: return visit.template operator()<PulleyJoint>();
    case JointType::Mouse: return visit.template operator()<MouseJoint>();
    case JointType::Gear: return visit.template operator()<GearJoint>();
    case JointType::Wheel: return visit.template operator()<WheelJoint>();
    case JointType::Weld: return visit.template operator()<WeldJoint>();
    case JointType::Friction: return visit.template operator()<FrictionJoint>();
    case JointType::Rope: return visit.template operator()<RopeJoint>();
    case JointType::Motor: return visit.template operator()<MotorJoint>();
    case JointType::Unknown: return;
    }
}

static bool IsValid(const JointDef& definition) {
    // A gear takes its bodies from its two joints, so its own bodyA and bodyB may be null.
    if (definition.type == JointType::Gear) return static_cast<const GearJointDef&>(definition).IsValid();
    return definition.bodyA && definition.bodyB && definition.bodyA != definition.bodyB;
}

Joint* Joint::Create(const JointDef& definition, BlockAllocator& allocator) {
    // This comes before construction, since constructors may follow the pointers in the
    // definition.
    if (!IsValid(definition)) return nullptr;
    Joint* joint = nullptr;
    WithClassOf(definition.type, [&]<class Class>() {
        joint = allocator.New<Class>(static_cast<const typename Class::Definition&>(definition));
    });
    return joint;
}

void Joint::Destroy(Joint& joint, BlockAllocator& allocator) {
    // m_Type was copied from the definition that chose the class in Create, so the cast gets back
    // the class that was allocated.
    WithClassOf(joint.m_Type, [&]<class Class>() { allocator.Delete(static_cast<Class*>(&joint)); });
}

// The edges are crossed: m_EdgeA goes into body A's list and names body B, so that a walk from
// either body finds the other one.
Joint::Joint(const JointDef& definition)
    : m_Type(definition.type),
      m_CollideConnected(definition.collideConnected),
      m_EdgeA{{}, definition.bodyB, this},
      m_EdgeB{{}, definition.bodyA, this},
      m_UserData(definition.userData) {}

void Joint::Dump() const { Log("// Dump is not supported for this joint type.\n"); }

} // namespace Solver2D
