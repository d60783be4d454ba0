#pragma once
#include "Runtime/Objects/Behaviour.h"

/// Lets the camera beside it see lens flares.
class FlareLayer : public Behaviour {
    ENGINE_CLASS(FlareLayer, Behaviour, 124)
public:
    void OnDidAddComponent(Component*); // which may be the camera

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    InstanceID m_Camera = 0; // it may be destroyed before we leave
};
