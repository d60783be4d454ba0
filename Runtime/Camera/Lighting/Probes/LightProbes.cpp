#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void LightProbes::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Mesh.positions, "positions");
    transfer.Transfer(m_Mesh.coefficients, "coefficients");
    transfer.Transfer(m_Mesh.cells, "cells");
    transfer.Transfer(m_Mesh.hullRays, "hullRays");
}
IMPLEMENT_TRANSFER(LightProbes)

void LightProbes::SetMesh(ProbeMesh mesh) {
    m_Mesh = std::move(mesh);
    CheckConsistency();
}

void LightProbes::CheckConsistency() {
    Super::CheckConsistency();
    if (m_Mesh.HasValidIndices()) return;
    m_Mesh.cells.clear();
    ReportErrorAbout(
        GetInstanceID(),
        "The light probes '%s' name probes or cells that they don't have, and light nothing. Bake them again.",
        GetName());
}

Renderer* AsLightProbeUser(BaseRenderer& renderer) {
    Renderer* component = AsRendererComponent(renderer);
    return component && component->GetUseLightProbes() ? component : nullptr;
}

const ProbeMesh* GetLightProbes() {
    const LightProbes* probes = GetLightmapSettings().GetLightProbes();
    return probes && !probes->GetMesh().cells.empty() ? &probes->GetMesh() : nullptr;
}
