#pragma once
#include "Runtime/Physics2D/Joints/AnchoredJoint2D.h"
#include "Runtime/Physics2D/Joints/JointMotor2D.h"

struct JointTranslationLimits2D {
    static constexpr const char* kTypeName = "JointTranslationLimits2D";
    float m_LowerTranslation = 0;
    float m_UpperTranslation = 0;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(m_LowerTranslation, "m_LowerTranslation");
        transfer.Transfer(m_UpperTranslation, "m_UpperTranslation");
    }
};

/// Lets the bodies slide along an axis, without turning against each other.
class SliderJoint2D : public AnchoredJoint2D {
    ENGINE_CLASS(SliderJoint2D, AnchoredJoint2D, 234)
public:
    void CheckConsistency() override;

private:
    void Create() override;

    float m_Angle = 0; // the direction of the axis on body A, in degrees
    bool m_UseMotor = false;
    JointMotor2D m_Motor;
    bool m_UseLimits = false;
    JointTranslationLimits2D m_TranslationLimits;
};
