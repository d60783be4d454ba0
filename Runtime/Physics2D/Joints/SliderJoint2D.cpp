#include "Runtime/Physics2D/Joints/SliderJoint2D.h"
#include "Runtime/Solver2D/Joints/PrismaticJoint.h"
#include "Runtime/Transfer/Transfer.h"

using Solver2D::radiansPerDegree;

template <class Kind> void SliderJoint2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Angle, "m_Angle");
    transfer.Transfer(m_UseMotor, "m_UseMotor");
    transfer.Align();
    transfer.Transfer(m_Motor, "m_Motor");
    transfer.Transfer(m_UseLimits, "m_UseLimits");
    transfer.Align();
    transfer.Transfer(m_TranslationLimits, "m_TranslationLimits");
}
IMPLEMENT_TRANSFER(SliderJoint2D)

void SliderJoint2D::CheckConsistency() {
    Super::CheckConsistency();
    ClampJointValue2D(m_Angle);
    m_Motor.CheckConsistency();
    auto& [lower, upper] = m_TranslationLimits;
    ClampJointValue2D(lower);
    ClampJointValue2D(upper);
    if (upper < lower) upper = lower;
}

void SliderJoint2D::Create() {
    Solver2D::PrismaticJointDef slider;
    slider.localAxisA = Solver2D::Rot(m_Angle * radiansPerDegree).Apply({1, 0});
    slider.referenceAngle = GetReferenceAngle();
    slider.enableLimit = m_UseLimits;
    slider.lowerTranslation = m_TranslationLimits.m_LowerTranslation;
    slider.upperTranslation = m_TranslationLimits.m_UpperTranslation;
    if (slider.lowerTranslation > slider.upperTranslation) std::swap(slider.lowerTranslation, slider.upperTranslation);
    slider.enableMotor = m_UseMotor;
    slider.motorSpeed = m_Motor.m_MotorSpeed * radiansPerDegree; // though it is linear: stored speeds rely on it
    slider.maxMotorForce = m_Motor.m_MaximumMotorForce;
    CreateAnchored(
        slider, {m_Angle, slider.lowerTranslation, slider.upperTranslation, slider.motorSpeed, slider.maxMotorForce});
}
