/*
 * Measures three costs of the object model as ratios to plainer work: sending a message, creating
 * and destroying game objects, and duplicating a hierarchy. Each benchmark opens its own engine
 * with the classes it needs, prepares its objects, and passes the two sides to CompareWith as
 * callbacks. Poked supplies a component whose message handler and virtual method have the same
 * body, so that the message benchmark compares just the two ways of calling.
 */
#include "Benchmarks/Objects/Ratio.h"
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr int kCount = 10000;
static constinit Message<int> kOnPoke("OnPoke");

class Poked : public Behaviour {
    ENGINE_CLASS(Poked, Behaviour, 1000)
public:
    void Poke(int by) { m_Sum += by; }
    virtual void VirtualPoke(int by) { m_Sum += by; }
    long m_Sum = 0;
};
// Passes on the base class's state alone, so m_Sum is not part of what is transferred.
template <class Kind> void Poked::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Poked)

static void RegisterPoked() {
    ClassRegistry::AddClass<Poked>();
    // This ties kOnPoke to the method, and so lets a message sent to a game object reach Poke.
    AddClassMessageHandler<Poked, &Poked::Poke>(kOnPoke);
}

static std::vector<GameObject*> MakePoked() {
    std::vector<GameObject*> all;
    for (int i = 0; i < kCount; ++i) {
        all.push_back(GameObject::Create("thing"));
        all.back()->AddComponent<Poked>();
    }
    return all;
}

/// Sends a message to game objects with one component that handles it; the baseline calls a virtual method of the
/// component.
static void SendMessage(benchmark::State& state) {
    EngineForBenchmark engine({RegisterObjects, RegisterPoked});
    const std::vector<GameObject*> all = MakePoked();
    std::vector<Poked*> poked;
    // Finds the components before the timing, so the baseline does not pay for the search.
    for (GameObject* gameObject : all) poked.push_back(gameObject->FindComponent<Poked>());
    CompareWith(
        state,
        [&] {
            for (GameObject* gameObject : all) gameObject->SendMessage(kOnPoke(1));
        },
        [&] {
            for (Poked* each : poked) each->VirtualPoke(1);
        });
}
BENCHMARK(SendMessage)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// Creates and destroys game objects with a Transform; the baseline allocates and frees memory of the same sizes.
static void CreateAndDestroy(benchmark::State& state) {
    EngineForBenchmark engine({RegisterObjects});
    std::vector<GameObject*> all(kCount);
    // Three blocks stand for one game object: the object, its Transform and the entry that lists
    // the component.
    std::vector<void*> blocks(kCount * 3);
    CompareWith(
        state,
        [&] {
            for (GameObject*& gameObject : all) gameObject = GameObject::Create("thing");
            // A loop of its own, so that all 10,000 objects are alive at once and no memory is
            // reused in between. The baseline keeps the same order.
            for (GameObject* gameObject : all) DestroyObjectChecked(gameObject);
            // Belongs to the timed part, because the baseline frees its blocks there too.
            FreeDestroyedObjects();
        },
        [&] {
            for (size_t i = 0; i < blocks.size(); i += 3) {
                blocks[i] = LabeledMalloc(sizeof(GameObject), alignof(GameObject), GameObject::kMemLabel);
                blocks[i + 1] = LabeledMalloc(sizeof(Transform), alignof(Transform), Transform::kMemLabel);
                blocks[i + 2] = LabeledMalloc(sizeof(GameObject::ComponentEntry), 8, GameObject::kMemLabel);
            }
            for (size_t i = 0; i < blocks.size(); i += 3) {
                LabeledFree(blocks[i], GameObject::kMemLabel);
                LabeledFree(blocks[i + 1], Transform::kMemLabel);
                LabeledFree(blocks[i + 2], GameObject::kMemLabel);
            }
        });
}
BENCHMARK(CreateAndDestroy)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// Copies and destroys a hierarchy; the baseline creates its game objects one by one.
static void Duplicate(benchmark::State& state) {
    EngineForBenchmark engine({RegisterObjects, RegisterPoked});
    // Builds a flat hierarchy: the first object becomes the parent of the other 9,999. It is left
    // out of the loop because it cannot be its own parent.
    auto make = [] {
        const std::vector<GameObject*> all = MakePoked();
        for (GameObject* each : all)
            if (each != all[0]) each->GetTransform()->SetParent(all[0]->GetTransform(), SetParentMode::KeepLocalPose);
        return all[0];
    };
    // Takes the root alone, and the children go with it.
    auto destroy = [](GameObject* made) {
        DestroyObjectChecked(made);
        FreeDestroyedObjects();
    };
    GameObject* source = make();
    // Both sides include the same destruction, which pulls the ratio towards 1. If copying took 2
    // ms, making 4 and destroying 2, the ratio would be 4 / 6 = 0.67, not 0.5.
    CompareWith(
        state, [&] { destroy(DuplicateObject(*source)); }, [&] { destroy(make()); });
}
BENCHMARK(Duplicate)->UseManualTime()->Unit(benchmark::kMicrosecond);
