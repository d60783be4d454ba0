#include "Runtime/Camera/Effects/FlareLayer.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Effects/FlareManager.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void FlareLayer::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(FlareLayer)

void FlareLayer::JoinManager() {
    m_Camera = PPtr<Camera>(GetGameObject()->FindComponent<Camera>()).GetInstanceID();
    if (m_Camera) GetFlareManager().AddCamera(m_Camera);
}

void FlareLayer::LeaveManager() { GetFlareManager().RemoveCamera(m_Camera); }

void FlareLayer::OnDidAddComponent(Component*) {
    if (!m_Camera && IsActiveAndEnabled()) JoinManager();
}
