/*
 * Couples two joints through a single impulse that acts on both sides, and so on up to four
 * bodies. Each side turns its joint into a row and a coordinate, already multiplied by its ratio,
 * so the rest of the code simply adds the sides up. The constructor fixes the sum to be kept, and
 * the position pass steers back to it.
 */
#include "Runtime/Solver2D/Joints/GearJoint.h"
#include "Runtime/Solver2D/Joints/JointDump.h"
#include "Runtime/Solver2D/Joints/PrismaticJoint.h"
#include "Runtime/Solver2D/Joints/RevoluteJoint.h"

namespace Solver2D {

// The constructor follows both joint pointers and casts to these two classes without a check, so a
// definition must pass here first.
bool GearJointDef::IsValid() const {
    auto canDrive = [](const Joint* joint) {
        if (!joint || joint->GetBodyB().IsStatic()) return false;
        return joint->GetType() == JointType::Revolute || joint->GetType() == JointType::Prismatic;
    };
    return canDrive(joint1) && canDrive(joint2) && &joint1->GetBodyB() != &joint2->GetBodyB();
}

// The base class gets the driven bodies, whatever bodyA and bodyB the caller set. The copy leaves
// the caller's definition as it was.
static GearJointDef WithDrivenBodies(GearJointDef definition) {
    definition.bodyA = &definition.joint1->GetBodyB();
    definition.bodyB = &definition.joint2->GetBodyB();
    return definition;
}

// Reads the bodies themselves, as there is no solver data at construction. It must agree with
// Side::Measure, or the position pass would see an error from the start.
static float GetCoordinate(const Joint& joint) {
    const Body &a = joint.GetBodyA(), &b = joint.GetBodyB();
    if (joint.GetType() == JointType::Revolute)
        return b.GetAngle() - a.GetAngle() - static_cast<const RevoluteJoint&>(joint).GetDefinition().referenceAngle;
    const Vec2 axis = a.GetTransform().q.Apply(static_cast<const PrismaticJoint&>(joint).GetDefinition().localAxisA);
    return Dot(axis, joint.GetAnchorB() - joint.GetAnchorA());
}

GearJoint::GearJoint(const GearJointDef& definition)
    : Joint(WithDrivenBodies(definition)),
      m_Def(definition),
      m_Sides{{definition.joint1, 1, {}, {}}, {definition.joint2, definition.ratio, {}, {}}} {
    // With a hinge at 0.5, a slider at 2 and a ratio of 3 the constant is 6.5. When the hinge
    // turns to 0.8, the slider has to go to 1.9.
    for (const Side& side : m_Sides) m_Constant += side.ratio * GetCoordinate(*side.joint);
}

/// Sets the row for the present positions, and returns the joint's coordinate. Both are multiplied by the ratio.
float GearJoint::Side::Measure(const SolverData& data) {
    if (joint->GetType() == JointType::Revolute) {
        row = Row::Turning() * ratio;
        return ratio *
               (bodies.GetAngle(data) - static_cast<const RevoluteJoint*>(joint)->GetDefinition().referenceAngle);
    }
    const PrismaticJointDef& slider = static_cast<const PrismaticJoint*>(joint)->GetDefinition();
    const Arms arms = bodies.GetArms(data, slider.localAnchorA, slider.localAnchorB);
    const Vec2 axis = bodies.GetRotationOfA(data).Apply(slider.localAxisA);
    row = arms.AlongAxisOfA(axis) * ratio;
    return ratio * Dot(axis, arms.offset);
}

/// Updates both sides' rows and the effective mass for the present positions, and returns the position error.
float GearJoint::Measure(const SolverData& data) {
    float sum = 0, response = 0;
    for (Side& side : m_Sides) {
        sum += side.Measure(data);
        response += side.bodies.GetResponse(side.row, side.row);
    }
    // One impulse drives both rows, so their responses add up: 2 and 3 give a mass of 0.2.
    m_Mass = InverseOrZero(response);
    return sum - m_Constant;
}

void GearJoint::InitVelocityConstraints(const SolverData& data) {
    // The indices in a SolverBody point into the present island's arrays, so they are loaded anew
    // before Measure uses them.
    for (Side& side : m_Sides)
        side.bodies = {side.joint->GetBodyA().ToSolverBody(), side.joint->GetBodyB().ToSolverBody()};
    Measure(data);
    m_Impulse *= data.step.GetWarmStartScale();
    for (const Side& side : m_Sides) side.bodies.Push(data, side.row * m_Impulse);
}

void GearJoint::SolveVelocityConstraints(const SolverData& data) {
    float speed = 0;
    // Both speeds are summed before either side is pushed. Speeds of 1 and 2 with a mass of 0.2
    // give a change of -0.6 for both sides.
    for (const Side& side : m_Sides) speed += side.bodies.GetSpeed(data, side.row);
    const float change = -m_Mass * speed;
    m_Impulse += change;
    for (const Side& side : m_Sides) side.bodies.Push(data, side.row * change);
}

bool GearJoint::SolvePositionConstraints(const SolverData& data) {
    // Each iteration measures again, because the shifts before it have changed the rows and the
    // mass.
    const float error = Measure(data);
    for (const Side& side : m_Sides) side.bodies.Shift(data, side.row * (-m_Mass * error));
    return true;
}

// Side 0 has a ratio of 1, so the impulse needs no scaling. For a hinge the linear part is zero
// and only the torque remains.
Vec2 GearJoint::GetReactionForce(float inv_dt) const { return inv_dt * m_Impulse * m_Sides[0].row.linear; }
float GearJoint::GetReactionTorque(float inv_dt) const { return inv_dt * m_Impulse * m_Sides[0].row.angularB; }

void GearJoint::Dump() const {
    JointDump dump(*this, "GearJointDef");
    dump.Field("joint1", m_Def.joint1);
    dump.Field("joint2", m_Def.joint2);
    dump.Field("ratio", m_Def.ratio);
}

} // namespace Solver2D
