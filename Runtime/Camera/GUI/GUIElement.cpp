#include "Runtime/Camera/GUI/GUIElement.h"
#include "Runtime/Camera/GUI/GUIElementRegistry.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void GUIElement::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(GUIElement)

bool GUIElement::HitTest(const Vector2f& point, const Rectf& cameraRect) {
    const Rectf rect = GetScreenRect(cameraRect);
    return point.x >= rect.x && point.x < rect.x + rect.width && point.y >= rect.y && point.y < rect.y + rect.height;
}

void GUIElement::JoinManager() { GetGUIElementRegistry().Request(GetInstanceID(), true); }
void GUIElement::LeaveManager() { GetGUIElementRegistry().Request(GetInstanceID(), false); }
