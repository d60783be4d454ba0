#pragma once
#include "Runtime/Camera/Lighting/Probes/ProbeMesh.h"
#include "Runtime/Objects/NamedObject.h"

class BaseRenderer;
class Renderer;

/// The asset that holds a level's light probes. A damaged one is reported and left without cells.
class LightProbes : public NamedObject {
    ENGINE_CLASS(LightProbes, NamedObject, 197)
public:
    const ProbeMesh& GetMesh() const { return m_Mesh; }
    void SetMesh(ProbeMesh mesh);

    void CheckConsistency() override;

private:
    ProbeMesh m_Mesh;
};

/// The renderer, if it asks to be lit by light probes; else null.
Renderer* AsLightProbeUser(BaseRenderer& renderer);

/// The current level's light probes. Null if it has none, or they have no cells.
const ProbeMesh* GetLightProbes();
