#include "Runtime/Objects/Managers/BehaviourManager.h"

void BehaviourManager::Update() {
    for (auto& [order, list] : m_Lists) list.ForEach([&](Behaviour& behaviour) { (behaviour.*m_Function)(); });
}
BehaviourManager& GetBehaviourManager() {
    static BehaviourManager manager(&Behaviour::Update);
    return manager;
}
BehaviourManager& GetFixedBehaviourManager() {
    static BehaviourManager manager(&Behaviour::FixedUpdate);
    return manager;
}
BehaviourManager& GetLateBehaviourManager() {
    static BehaviourManager manager(&Behaviour::LateUpdate);
    return manager;
}
