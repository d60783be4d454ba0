// How engine classes and script classes stand for each other.
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Transfer/Transfer.h"
#include "ScriptApi/Graphics/Canvas.h"
#include "ScriptApi/Graphics/Display.h"
#include "ScriptApi/Object/RectTransform.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>
#include <thread>

using Script::Description;
using Script::New;
using Script::Ref;

namespace {
// Engine class whose counterpart for scripts is ScriptFence, registered under the name
// "UlmarEngine.Fence".
struct Fence : Behaviour {
    ENGINE_CLASS(Fence, Behaviour, 1030)
};
struct WireFence : Fence { // scripts have no class for it
    ENGINE_CLASS(WireFence, Fence, 1031)
};
template <class Kind> void Fence::Transfer(Kind& transfer) { Super::Transfer(transfer); }
template <class Kind> void WireFence::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Fence)
IMPLEMENT_TRANSFER(WireFence)

struct IObstacle {
    // An interface for scripts; the engine classes know nothing of it.
    static void Describe(Description<IObstacle>& type) { type.Struct("Seam.IObstacle"); }
    virtual int32_t height() const = 0;
};
// The script side of Fence. A WireFence appears as this class too, as its nearest base that
// scripts know.
struct ScriptFence : UlmarEngine::Behaviour, IObstacle {
    static void Describe(Description<ScriptFence>& type) {
        type.Class<UlmarEngine::Behaviour>("UlmarEngine.Fence");
        type.Implements<IObstacle>();
        type.Method("Update", &ScriptFence::Update);
    }
    int32_t height() const override { return 2; }
    void Update(float) {} // the engine doesn't call it, since this is no script component
};

// Handed to ScriptWorld, which needs these classes before the test adds a WireFence.
void RegisterFences() {
    ClassRegistry::AddClass<Fence>();
    ClassRegistry::AddClass<WireFence>();
    Script::RegisterTypes<ScriptFence>();
}
} // namespace

TEST(ScriptSeam, AnEngineClassAppearsAsItsNearestBaseAndImplementsItsInterfaces) {
    ScriptWorld world({RegisterFences});
    auto gameObject = New<UlmarEngine::GameObject>("Field");
    EXPECT_EQ(gameObject->GetComponent<IObstacle>(), nullptr);
    // Added through the engine, so the script side has to find a fitting class for it by itself.
    WireFence* engineHalf = Unwrap<GameObject>(&*gameObject).AddComponent<WireFence>();

    const Ref<ScriptFence> fence = gameObject->GetComponent<ScriptFence>();
    ASSERT_NE(fence, nullptr);
    // The script type is the one for Fence, yet unwrapping leads back to the very WireFence that
    // was added.
    EXPECT_EQ(&fence->GetType(), &Script::TypeOf<ScriptFence>());
    EXPECT_EQ(Unwrap<WireFence>(fence), engineHalf);
    EXPECT_EQ(gameObject->GetComponent<IObstacle>()->height(), 2);
    EXPECT_EQ(gameObject->GetComponents<IObstacle>().Count(), 1);
}

// Static script data must be back at its start when a new world begins in the same process.
TEST(ScriptSeam, StaticsEndWithTheEngine) {
    using namespace UlmarEngine;
    static int32_t s_Score = 0;
    struct Scores {
        static void Describe(Description<Scores>& type) {
            type.Struct("Seam.Scores");
            type.ResetStatics([] { s_Score = 0; });
        }
    };
    // The first pass leaves a score of 7 and three handlers behind. The second finds 0 and empty
    // events only if ending the first world reset them.
    for (int run = 0; run < 2; ++run) {
        ScriptWorld world;
        RegisterTypes<Scores, Canvas, Display, RectTransform>();
        // Checks the old value and leaves 7 for the next pass in one step.
        EXPECT_EQ(std::exchange(s_Score, 7), 0);
        EXPECT_TRUE(Canvas::willRenderCanvases == nullptr);
        EXPECT_TRUE(Display::onDisplaysUpdated == nullptr);
        EXPECT_TRUE(RectTransform::reapplyDrivenProperties == nullptr);
        Canvas::willRenderCanvases += [] {};
        Display::onDisplaysUpdated += [] {};
        RectTransform::reapplyDrivenProperties += [](auto) {};
    }
}

// Two threads change the count of one object at once; a lost update would show in the sums.
TEST(ScriptSeam, ReferencesAreCountedAcrossThreads) {
    ScriptWorld world;
    auto gameObject = New<UlmarEngine::GameObject>("Counted");
    const Script::ObjectRecord& record = *gameObject.Record();
    std::vector<Ref<UlmarEngine::GameObject>> fromMain(100, gameObject), fromWorker;
    // Makes 30 references and drops 100 while the main thread makes and drops 1000 temporary ones.
    std::thread worker([&] {
        fromWorker.assign(30, fromMain[0]);
        fromMain.clear();
    });
    for (int i = 0; i < 1000; ++i) EXPECT_TRUE(Ref<UlmarEngine::GameObject>(gameObject));
    // The count is settled only once the worker has finished: its 30 and gameObject make 31.
    worker.join();
    EXPECT_EQ(record.CountReferences(), 31);

    UlmarEngine::Object::DestroyImmediate(gameObject);
    world.RunFrame();
    EXPECT_EQ(record.CountReferences(), 31); // the record outlives the object
    fromWorker.clear();
    // What remains is gameObject itself, which still holds the record of the destroyed object.
    EXPECT_EQ(record.CountReferences(), 1);
}
