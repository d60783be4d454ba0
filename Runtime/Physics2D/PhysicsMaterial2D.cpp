#include "Runtime/Physics2D/PhysicsMaterial2D.h"
#include "Runtime/Physics2D/SettingRanges.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr float kLargestCoefficient = 100000;

template <class Kind> void PhysicsMaterial2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(friction, "friction", kBasicField);
    transfer.Transfer(bounciness, "bounciness", kBasicField);
}
IMPLEMENT_TRANSFER(PhysicsMaterial2D)

void PhysicsMaterial2D::ResetToDefaults() {
    Super::ResetToDefaults();
    friction = kDefaultFriction;
    bounciness = 0;
}

void PhysicsMaterial2D::CheckConsistency() {
    Super::CheckConsistency();
    ClampSetting2D(friction, 0, kLargestCoefficient, kDefaultFriction);
    ClampSetting2D(bounciness, 0, kLargestCoefficient, 0);
}
