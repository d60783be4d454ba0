#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/SettingRanges.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr int kLayerCount = 32;
static constexpr float kThickestSkin = 1;

template <class Kind> void Physics2DSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Gravity, "m_Gravity");
    transfer.Transfer(m_DefaultMaterial, "m_DefaultMaterial");
    transfer.Transfer(m_VelocityIterations, "m_VelocityIterations");
    transfer.Transfer(m_PositionIterations, "m_PositionIterations");
    transfer.Transfer(m_VelocityThreshold, "m_VelocityThreshold");
    transfer.Transfer(m_MaxLinearCorrection, "m_MaxLinearCorrection");
    transfer.Transfer(m_MaxAngularCorrection, "m_MaxAngularCorrection");
    transfer.Transfer(m_MaxTranslationSpeed, "m_MaxTranslationSpeed");
    transfer.Transfer(m_MaxRotationSpeed, "m_MaxRotationSpeed");
    transfer.Transfer(m_MinPenetrationForPenalty, "m_MinPenetrationForPenalty");
    transfer.Transfer(m_BaumgarteScale, "m_BaumgarteScale");
    transfer.Transfer(m_BaumgarteTimeOfImpactScale, "m_BaumgarteTimeOfImpactScale");
    transfer.Transfer(m_TimeToSleep, "m_TimeToSleep");
    transfer.Transfer(m_LinearSleepTolerance, "m_LinearSleepTolerance");
    transfer.Transfer(m_AngularSleepTolerance, "m_AngularSleepTolerance");
    transfer.Transfer(m_RaycastsHitTriggers, "m_RaycastsHitTriggers");
    transfer.Transfer(m_RaycastsStartInColliders, "m_RaycastsStartInColliders");
    transfer.Transfer(m_ChangeStopsCallbacks, "m_ChangeStopsCallbacks");
    transfer.Align();
    transfer.Transfer(m_LayerCollisionMatrix, "m_LayerCollisionMatrix");
    if (transfer.IsReading()) FillUpMatrix();
}
IMPLEMENT_TRANSFER(Physics2DSettings)

void Physics2DSettings::FillUpMatrix() {
    if (m_LayerCollisionMatrix.size() < kLayerCount) m_LayerCollisionMatrix.resize(kLayerCount, ~0u);
}

void Physics2DSettings::ResetToDefaults() {
    Super::ResetToDefaults();
    static_cast<Physics2DValues&>(*this) = {};
    FillUpMatrix();
}

void Physics2DSettings::CheckConsistency() {
    Super::CheckConsistency();
    const Physics2DValues defaults;
    m_VelocityIterations = std::max(m_VelocityIterations, 1);
    m_PositionIterations = std::max(m_PositionIterations, 1);
    using Values = Physics2DValues;
    for (float Values::*field :
         {&Values::m_VelocityThreshold, &Values::m_MaxLinearCorrection, &Values::m_MaxAngularCorrection,
          &Values::m_MaxTranslationSpeed, &Values::m_MaxRotationSpeed, &Values::m_BaumgarteScale,
          &Values::m_BaumgarteTimeOfImpactScale, &Values::m_TimeToSleep, &Values::m_LinearSleepTolerance,
          &Values::m_AngularSleepTolerance})
        ClampSetting2D(this->*field, kSmallestSetting2D, kLargestSetting2D, defaults.*field);
    ClampSetting2D(m_MinPenetrationForPenalty, kSmallestSetting2D, kThickestSkin, defaults.m_MinPenetrationForPenalty);
}

void Physics2DSettings::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    ApplyToWorld();
    ApplySolverSettings();
}

void Physics2DSettings::ApplyToWorld() const {
    if (!Solver2D::IsFiniteVector(m_Gravity)) {
        ReportErrorAbout(GetInstanceID(),
                         "The gravity of Physics2DSettings is infinite or not a number, and is ignored.");
        return;
    }
    Solver2D::World& world = GetPhysics2DWorld();
    world.gravity = m_Gravity;
    if (m_Gravity == Vector2f()) return;
    for (Solver2D::Body& body : world.GetBodies())
        if (body.IsDynamic() && body.GetGravityScale() != 0) body.SetAwake(true);
}

void Physics2DSettings::ApplySolverSettings() const {
    using Solver2D::radiansPerDegree;
    GetPhysics2DWorld().tuning = {
        .polygonRadius = m_MinPenetrationForPenalty,
        .velocityThreshold = m_VelocityThreshold,
        .maxLinearCorrection = m_MaxLinearCorrection,
        .maxAngularCorrection = m_MaxAngularCorrection * radiansPerDegree,
        .maxTranslation = m_MaxTranslationSpeed,
        .maxRotation = m_MaxRotationSpeed * radiansPerDegree,
        .baumgarte = m_BaumgarteScale,
        .toiBaumgarte = m_BaumgarteTimeOfImpactScale,
        .timeToSleep = m_TimeToSleep,
        .linearSleepTolerance = m_LinearSleepTolerance,
        .angularSleepTolerance = m_AngularSleepTolerance * radiansPerDegree,
    };
}

bool Physics2DSettings::GetIgnoreLayerCollision(int layer1, int layer2) const {
    if (layer1 < 0 || layer1 >= kLayerCount || layer2 < 0 || layer2 >= kLayerCount) {
        ReportError("Failed GetIgnoreLayerCollision : layer numbers must be between 0 and %d", kLayerCount - 1);
        return false;
    }
    return !(m_LayerCollisionMatrix[layer1] >> layer2 & 1);
}
