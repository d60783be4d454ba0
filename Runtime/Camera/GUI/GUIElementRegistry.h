#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Objects/ClassRegistry.h"

/// The enabled GUI elements, which all layers share. Changes wait for the next layer that renders.
class GUIElementRegistry : public Labeled<MemLabel::Manager> {
public:
    void Request(InstanceID element, bool isAdded) { m_Pending.push_back({element, isAdded}); }
    void ApplyRequests();
    std::span<const InstanceID> GetElements() const { return m_Elements; } // ascending IDs

private:
    Vector<InstanceID> m_Elements;
    Vector<std::pair<InstanceID, bool>> m_Pending;
};

GUIElementRegistry& GetGUIElementRegistry(); // made on first use
void DestroyGUIElementRegistry();
