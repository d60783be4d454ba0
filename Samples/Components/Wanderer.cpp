#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Objects/Managers/BehaviourManager.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"
#include "Samples/Components/SampleComponents.h"

/// Sends its agent from stop to stop, round and round, with a rest at each.
class Wanderer : public Behaviour {
    ENGINE_CLASS(Wanderer, Behaviour, 3000)
public:
    void Update() override {
        constexpr float kNearEnough = 1.5f; // metres; another agent may stand on the stop itself
        auto* agent = GetGameObject()->FindComponent<NavMeshAgent>();
        if (m_Stops.empty() || !agent || !agent->IsPlaced() || agent->GetRemainingDistance() > kNearEnough) return;
        m_RestLeft -= GetTimeManager().GetDeltaTime();
        if (m_RestLeft > 0) return;
        m_RestLeft = m_Rest;
        agent->SetDestination(m_Stops[m_StopsMade++ % m_Stops.size()]);
    }

protected:
    void JoinManager() override { GetBehaviourManager().InsertBehaviourNode(m_Node); }
    void LeaveManager() override { m_Node.Leave(); }

private:
    Vector<Vector3f> m_Stops;         // in world space
    float m_Rest = 2, m_RestLeft = 0; // seconds
    size_t m_StopsMade = 0;
    BehaviourManager::Node m_Node{this};
};

template <class Kind> void Wanderer::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Stops, "m_Stops");
    transfer.Transfer(m_Rest, "m_Rest");
}
IMPLEMENT_TRANSFER(Wanderer)

void RegisterSampleComponents() { ClassRegistry::AddClass<Wanderer>(); }
