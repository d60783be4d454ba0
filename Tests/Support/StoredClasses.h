#pragma once
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/Transform.h"

// Classes for tests of serialization.

class Item : public NamedObject {
    ENGINE_CLASS(Item, NamedObject, 1011)
public:
    void CheckConsistency() override { m_Level = std::min(m_Level, 3); }
    void AwakeAfterThreadedLoad() override { m_Log += "threaded "; }
    void AwakeAfterLoad(AwakeMode mode) override { m_Log += "awake" + std::to_string(mode) + " "; }
    PPtr<Item> m_Owned, m_Next; // the first is a strong reference
    std::vector<int> m_Numbers;
    int m_Level = 0;
    std::string m_Log;
};

/// Stands in for script components, whose stored fields differ between instances.
class Scripted : public Behaviour {
    ENGINE_CLASS(Scripted, Behaviour, 114)
public:
    bool HasInstanceDependentLayout(const Object&) const override { return true; }
    bool m_HasNumber = false;
    int m_Number = 0;
    PPtr<Item> m_Item;
    PPtr<Transform> m_Target;
};

void RegisterStoredClasses();
