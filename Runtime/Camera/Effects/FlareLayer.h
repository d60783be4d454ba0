#pragma once
#include "Runtime/Objects/Behaviour.h"

/// Has the camera on the same game object show lens flares.
class FlareLayer : public Behaviour {
    ENGINE_CLASS(FlareLayer, Behaviour, 124)
public:
    void OnDidAddComponent(Component*); // the new component may be the camera

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    InstanceID m_Camera = 0; // an ID, since the camera may be destroyed before the layer is disabled
};
