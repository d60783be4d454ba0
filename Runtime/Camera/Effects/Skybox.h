#pragma once
#include "Runtime/Objects/Behaviour.h"

class Camera;
class Material;

/// The sky of the camera on the same game object, in place of the level's.
class Skybox : public Behaviour {
    ENGINE_CLASS(Skybox, Behaviour, 45)
public:
    Material* GetMaterial() const;
    void SetMaterial(Material* material);

private:
    PPtr<Material> m_CustomSkybox{0};
};

/// A cube around the camera, behind all that is drawn already. A shader of six passes draws one face with each; any
/// other draws the whole cube with each pass, and gets the view direction as its texture coordinate.
void DrawSkybox(Material* material, const Camera& camera);
