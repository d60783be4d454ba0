#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/BehaviourManager.h"
#include "Runtime/Objects/DelayedCallManager.h"
#include "Runtime/Objects/Duplicate.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Serialize/File/ObjectTypeTree.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Threads/ThreadID.h"
#include "Tests/Support/Reports.h"
#include <algorithm>
#include <functional>
#include <gtest/gtest.h>
#include <thread>

namespace {
std::vector<std::string> s_Log;

// An asset with everything awkward that a stored form can ask for.
struct SubMesh {
    static constexpr const char* kTypeName = "SubMesh";
    uint32_t firstByte = 0;
    float weight[2] = {};
    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(2);
        t.Transfer(firstByte, "firstByte");
        t.Transfer(weight[0], "weight[0]");
        t.Transfer(weight[1], "weight[1]");
    }
    bool operator==(const SubMesh&) const = default;
};
} // namespace

class Asset : public Object {
    ENGINE_CLASS(Asset, Object, 43)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Geometry;
    ~Asset() override {
        if (onDestructor) onDestructor();
    }
    std::function<void()> onDestructor;
    const char* GetName() const override { return m_Name.c_str(); }
    void CheckConsistency() override { m_Level = std::clamp(m_Level, 0, 3); }
    void AwakeAfterThreadedLoad() override {
        s_Log.push_back(IsMainThread() ? "threaded part on main thread?" : "threaded " + m_Name);
    }
    void AwakeAfterLoad(AwakeMode mode) override { s_Log.push_back("awake " + std::to_string(mode) + " " + m_Name); }
    std::string m_Name;
    std::vector<SubMesh> m_SubMeshes;
    std::map<std::string, float> m_Floats;
    std::set<int> m_Set;
    uint16_t m_Counts[2] = {30, 30}; // stored before m_Times, kept after
    float m_Times[2] = {};
    uint8_t m_BurstCount = 0;
    int m_FontSize = 0; // stored as a float
    int m_Level = 0;
    bool m_Readable = true, m_Keep = false;
    Vector<uint8_t> m_Blob;
    PPtr<Asset> m_Other;
    int m_SortingOrder = 0, m_SetterCalls = 0;
};
template <class Kind> void Asset::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(8);
    transfer.Transfer(m_Name, "m_Name");
    transfer.Transfer(m_SubMeshes, "m_SubMeshes", 1);
    transfer.Transfer(m_Floats, "m_Floats");
    transfer.Transfer(m_Set, "m_Set");
    for (int i = 0; i < 2; ++i)
        transfer.Transfer(m_Counts[i], ("cnt" + std::to_string(i)).c_str()); // a name made on the spot
    for (int i = 0; i < 2; ++i) transfer.Transfer(m_Times[i], ("time" + std::to_string(i)).c_str());
    transfer.Transfer(m_BurstCount, "m_BurstCount");
    transfer.Align();
    if (transfer.IsReading()) m_BurstCount = std::min<uint8_t>(m_BurstCount, 2);
    transfer.TransferProperty(
        "m_FontSize", [&] { return float(m_FontSize); }, [&](float size) { m_FontSize = int(size); }, 1);
    transfer.Transfer(m_Level, "level of detail", 0, "UInt32");
    transfer.Transfer(m_Readable, "m_IsReadable");
    transfer.Transfer(m_Keep, "m_Keep");
    transfer.Align();
    transfer.TransferTypelessBytes(m_Blob, "m_Data");
    transfer.Transfer(m_Other, "m_Other", kStrongReference);
    transfer.TransferProperty(
        "m_Owner", [&] { return m_Other; }, [&](PPtr<Asset>) { ++m_SetterCalls; });
}
IMPLEMENT_TRANSFER(Asset)

inline constinit Message<Asset*> kOnAssetChanged("OnAssetChanged");
inline constinit Message<> kOnPoke("OnPoke", true);

namespace UI {
class RectTransform : public Transform { // takes the place of a plain one
    ENGINE_CLASS(RectTransform, Transform, 224)
public:
    const Vector2f& GetAnchoredPosition() const { return m_AnchoredPosition; }
    void TransformChanged(int) { m_AnchoredPosition = {m_LocalPosition.x, m_LocalPosition.y}; }

private:
    Vector2f m_AnchoredPosition, m_SizeDelta{100, 100};
};
template <class Kind> void RectTransform::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_AnchoredPosition, "m_AnchoredPosition");
    transfer.Transfer(m_SizeDelta, "m_SizeDelta");
}
IMPLEMENT_TRANSFER(RectTransform)
} // namespace UI

class Listener : public Behaviour {
    ENGINE_CLASS(Listener, Behaviour, 108)
public:
    void Poked() {
        s_Log.push_back("poke");
        if (onPoke) onPoke();
    }
    void AssetChanged(Asset* asset) { s_Log.push_back(std::string("asset ") + asset->GetName()); }
    void TransformChanged(int mask) {
        s_Log.push_back(std::string(GetName()) + " moved " + std::to_string(mask));
        if (onMove) onMove();
    }
    void Update() override {
        s_Log.push_back(std::string("update ") + GetName());
        if (onUpdate) onUpdate();
    }
    void JoinManager() override {
        s_Log.push_back(IsActive() ? "join" : "join while inactive?");
        GetBehaviourManager().InsertBehaviourNode(m_Node);
        if (onJoin) onJoin();
    }
    void LeaveManager() override {
        s_Log.push_back(IsActiveAndEnabled() ? "leave while joined?" : "leave");
        m_Node.Leave();
    }
    std::function<void()> onPoke, onMove, onUpdate, onJoin;
    BehaviourManager::Node m_Node{this};
    PPtr<Asset> m_Asset;
    PPtr<Transform> m_Target;
};
template <class Kind> void Listener::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Asset, "m_Asset");
    transfer.Transfer(m_Target, "m_Target");
}
IMPLEMENT_TRANSFER(Listener)

class SubListener : public Listener { // inherits handlers, overrides one
    ENGINE_CLASS(SubListener, Listener, 109)
public:
    void PokedToo() { s_Log.push_back("sub poke"); }
};
template <class Kind> void SubListener::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(SubListener)

class ScriptHost : public Behaviour { // the scripts' side of messages
    ENGINE_CLASS(ScriptHost, Behaviour, 114)
public:
    static void Any(Object*, const MessageCall& call) {
        s_Log.push_back(std::string("script ") + call.message.name + " " + std::to_string(call.kind));
    }
    unsigned GetWantedMessagesMask() const override { return kWantsOnWillRenderObject; }
};
template <class Kind> void ScriptHost::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(ScriptHost)

static int s_Hooks;
static void RegisterTest() {
    AddClassRegistrationCallbacks(
        43, ClassRegistry::AddClass<Asset>, [] { ++s_Hooks; }, nullptr, [] { --s_Hooks; });
    ClassRegistry::AddClass<UI::RectTransform>();
    AddClassMessageHandler<UI::RectTransform, &UI::RectTransform::TransformChanged>(kOnTransformChanged);
    ClassRegistry::AddClass<SubListener>(); // before its base
    ClassRegistry::AddClass<Listener>();
    ClassRegistry::AddClass<ScriptHost>();
    AddClassMessageHandler<SubListener, &SubListener::PokedToo>(kOnPoke);
    AddClassMessageHandler<Listener, &Listener::Poked>(kOnPoke);
    AddClassMessageHandler<Listener, &Listener::AssetChanged>(kOnAssetChanged);
    AddClassMessageHandler<Listener, &Listener::TransformChanged>(kOnTransformChanged);
    MessageDispatchTables::AddForScripts(114, ScriptHost::Any);
}

struct Objects : testing::Test {
    Objects() {
        s_Log.clear();
        TakeReports();
    }
    ~Objects() {
        model.reset();
        ObjectLoader::installed = nullptr;
        EXPECT_EQ(CountBlocks(MemLabel::BaseObject), 0);
        EXPECT_EQ(CountBlocks(MemLabel::Geometry), 0);
        EXPECT_EQ(CountBlocks(MemLabel::Transform), 0);
        EXPECT_EQ(s_Hooks, 0);
    }
    std::vector<std::string> Log() { return std::move(s_Log); }
    std::unique_ptr<ObjectModel> model{new ObjectModel({RegisterObjects, RegisterTest})};
};
using Lines = std::vector<std::string>;

TEST_F(Objects, ClassesDeriveWhateverTheOrderOfRegistration) {
    EXPECT_TRUE(ClassRegistry::IsDerivedFrom(109, 8));
    EXPECT_TRUE(ClassRegistry::IsDerivedFrom(224, 4));
    EXPECT_FALSE(ClassRegistry::IsDerivedFrom(4, 224));
    EXPECT_FALSE(ClassRegistry::IsDerivedFrom(4000, 0));
    EXPECT_EQ(CreateObjectAsleep(2), nullptr);
    EXPECT_EQ(CreateObjectAsleep(4000), nullptr);
    model.reset();
    model.reset(new ObjectModel({RegisterObjects, RegisterTest, RegisterTest}));
    EXPECT_EQ(TakeReports().size(), 1u);
    EXPECT_EQ(s_Hooks, 1);
}

TEST_F(Objects, MessagesGoThroughTheClassTree) {
    GameObject* g = GameObject::Create("A");
    g->AddComponent<Listener>();
    g->AddComponent<SubListener>();
    g->AddComponent<ScriptHost>();
    Asset* asset = CreateObjectAsleep<Asset>();
    asset->m_Name = "stone";
    Log();
    g->SendMessage(kOnPoke());
    EXPECT_EQ(Log(), (Lines{"poke", "sub poke", "script OnPoke 0"}));
    g->SendMessage(kOnAssetChanged(asset));
    EXPECT_EQ(Log(), (Lines{"asset stone", "asset stone"}));
    MessageDispatchTables::SetSupported(kOnPoke, 108, false);
    g->SendMessage(kOnPoke());
    EXPECT_EQ(Log(), (Lines{"sub poke", "script OnPoke 0"}));
    MessageDispatchTables::SetSupported(kOnPoke, 108, true);
    EXPECT_TRUE(g->HasMessageReceiver(kOnPoke));
}

TEST_F(Objects, AReceiverMayDestroyTheSender) {
    GameObject* g = GameObject::Create("A");
    Listener* first = g->AddComponent<Listener>();
    g->AddComponent<Listener>();
    first->onPoke = [&] { DestroyObjectChecked(g); };
    InstanceID id = g->GetInstanceID();
    Log();
    g->SendMessage(kOnPoke());
    EXPECT_EQ(Log(), (Lines{"poke", "leave", "leave"}));
    EXPECT_TRUE(g->IsDestroyed());
    EXPECT_EQ(InstanceIDMap::Find(id), nullptr);
    FreeDestroyedObjects();
}

TEST_F(Objects, TransformsTellTheirHierarchyAndSurviveListeners) {
    GameObject *a = GameObject::Create("a"), *b = GameObject::Create("b"), *c = GameObject::Create("c");
    b->GetTransform()->SetParent(a->GetTransform(), SetParentMode::KeepLocalPose);
    c->GetTransform()->SetParent(b->GetTransform(), SetParentMode::KeepLocalPose);
    Listener* listenerB = b->AddComponent<Listener>();
    c->AddComponent<Listener>();
    c->GetTransform()->SetLocalPosition({0, 0, 1});
    EXPECT_EQ(c->GetTransform()->GetPosition(), (Vector3f{0, 0, 1}));
    Log();
    a->GetTransform()->SetLocalPosition({1, 0, 0});
    EXPECT_EQ(Log(), (Lines{"b moved 257", "c moved 257"}));
    EXPECT_EQ(c->GetTransform()->GetPosition(), (Vector3f{1, 0, 1}));
    listenerB->onMove = [&] { DestroyObjectChecked(c); };
    a->GetTransform()->SetLocalPositionIfChanged({2, 0, 0});
    a->GetTransform()->FlushPendingChanges();
    EXPECT_EQ(Log(), (Lines{"b moved 257", "leave"}));
    EXPECT_FALSE(a->GetTransform()->SetParent(b->GetTransform(), SetParentMode::KeepLocalPose));
    EXPECT_EQ(b->GetTransform()->GetChildCount(), 0u);
}

TEST_F(Objects, ARectTransformTakesTheTransformsPlace) {
    GameObject *a = GameObject::Create("a"), *b = GameObject::Create("b"), *c = GameObject::Create("c"),
               *d = GameObject::Create("d");
    for (GameObject* g : {b, d}) g->GetTransform()->SetParent(a->GetTransform(), SetParentMode::KeepLocalPose);
    c->GetTransform()->SetParent(b->GetTransform(), SetParentMode::KeepLocalPose);
    PPtr<Transform> old = b->GetTransform();
    b->GetTransform()->SetLocalPosition({3, 4, 5});
    auto* rect = b->AddComponent<UI::RectTransform>();
    EXPECT_EQ(b->GetTransform(), rect);
    EXPECT_EQ(old.Deref(), nullptr);
    DestroyObjectChecked(rect);
    EXPECT_FALSE(rect->IsDestroyed());
    EXPECT_EQ(TakeReports().size(), 1u);
    EXPECT_EQ(a->GetTransform()->GetChild(0), rect);
    EXPECT_EQ(c->GetTransform()->GetParent(), rect);
    EXPECT_EQ(c->GetTransform()->GetPosition(), (Vector3f{3, 4, 5}));
    rect->SetLocalPosition({7, 8, 5}); // heard by the rect itself
    EXPECT_EQ(rect->GetAnchoredPosition(), (Vector2f{7, 8}));
}

TEST_F(Objects, BehavioursJoinAndLeaveAsTheirGameObjectGoesOnAndOff) {
    GameObject *a = GameObject::Create("a"), *b = GameObject::Create("b");
    b->GetTransform()->SetParent(a->GetTransform(), SetParentMode::KeepLocalPose);
    Listener *one = a->AddComponent<Listener>(), *two = b->AddComponent<Listener>();
    EXPECT_EQ(Log(), (Lines{"join", "join"}));
    a->SetActive(false);
    EXPECT_EQ(Log(), (Lines{"leave", "leave"}));
    two->SetEnabled(false);
    a->SetActive(true);
    EXPECT_EQ(Log(), (Lines{"join"}));
    two->SetEnabled(true);
    Log();
    one->onUpdate = [&] { // leaves during the walk, lets another join and destroys a third
        one->SetEnabled(false);
        DestroyObjectChecked(two);
        GameObject::Create("late")->AddComponent<Listener>();
    };
    GetBehaviourManager().Update();
    EXPECT_EQ(Log(), (Lines{"update a", "leave", "leave", "join"}));
    GetBehaviourManager().Update();
    EXPECT_EQ(Log(), (Lines{"update late"}));
}

TEST_F(Objects, DelayedCalls) {
    DelayedCallManager& calls = GetDelayedCallManager();
    Asset* asset = CreateObjectAsleep<Asset>();
    asset->m_Name = "x";
    auto call = [](Object* o, void* text) {
        s_Log.push_back(std::string(o->GetName()) + static_cast<const char*>(text));
    };
    auto clean = [](void* text) { s_Log.push_back(std::string("clean") + static_cast<const char*>(text)); };
    calls.QueueDelayedCall(call, *asset, const_cast<char*>("2"), clean, kRunInUpdate, 2);
    calls.QueueDelayedCall(call, *asset, const_cast<char*>("1"), clean, kRunInUpdate, 1, 1);
    calls.QueueDelayedCall(call, *asset, const_cast<char*>("f"), clean, kRunInFixedUpdate, 0);
    calls.SetTime(1, 1);
    calls.Update(kRunInUpdate);
    EXPECT_EQ(Log(), (Lines{"x1"}));
    calls.SetTime(5, 2);
    calls.Update(kRunInUpdate);
    EXPECT_EQ(Log(), (Lines{"x2", "clean2", "x1", "x1", "x1", "x1"}));
    calls.CancelMatchingCalls(*asset, call);
    EXPECT_EQ(Log(), (Lines{"cleanf", "clean1"}));
}

TEST_F(Objects, TypeTree) {
    Asset* asset = CreateObjectAsleep<Asset>();
    TypeTree tree;
    GenerateTypeTreeOfObject(*asset, tree);
    EXPECT_EQ(tree.name, "Base");
    EXPECT_EQ(tree.type, "Asset");
    EXPECT_EQ(tree.version, 8);
    EXPECT_EQ(tree.FindByPath("m_SubMeshes.Array.data")->version, 2);
    EXPECT_EQ(tree.FindByPath("m_SubMeshes.Array.data")->byteSize, 12);
    EXPECT_EQ(tree.FindByPath("m_SubMeshes.Array.data.weight[1]")->metaFlags, 1u);
    EXPECT_EQ(tree.FindByPath("m_SubMeshes.Array.data.weight[1]")->data, nullptr);
    EXPECT_EQ(tree.FindByPath("m_Name.Array")->metaFlags, kIsAligned | 1u);
    EXPECT_EQ(tree.FindByPath("m_Keep")->metaFlags, uint32_t(kIsAligned));
    EXPECT_EQ(tree.FindByPath("m_Other")->type, "PPtr<Asset>");
    EXPECT_EQ(tree.FindByPath("m_Other")->byteSize, 8);
    EXPECT_EQ(tree.FindByPath("m_FontSize")->type, "float");
    EXPECT_EQ(tree.FindByPath("m_FontSize")->data, nullptr);
    EXPECT_EQ(tree.FindByPath("level of detail")->type, "UInt32");
    EXPECT_EQ(tree.FindByPath("time1")->data, &asset->m_Times[1]);
    EXPECT_EQ(tree.FindByPath("m_Floats.Array.data.first")->type, "string");
    EXPECT_EQ(tree.FindByPath("m_Data")->type, "TypelessData");
    EXPECT_TRUE(tree.metaFlags & kHasAlignedChild);
    EXPECT_EQ(tree.FindByPath("m_Name.none"), nullptr);
}

struct Followed : GenerateIDFunctor {
    std::vector<std::pair<InstanceID, uint32_t>> seen;
    InstanceID GenerateInstanceID(InstanceID id, uint32_t meta) override {
        seen.push_back({id, meta});
        return id - 100;
    }
};

TEST_F(Objects, OneDescriptionServesAllKinds) {
    Asset* asset = CreateObjectAsleep<Asset>();
    asset->m_Name = "hello";
    asset->m_SubMeshes = {{1, {2, 3}}, {4, {5, 6}}};
    asset->m_Floats = {{"_Cutoff", .5f}, {"_Stencil", 1}};
    asset->m_Set = {3, 1};
    asset->m_BurstCount = 9;
    asset->m_FontSize = 12;
    asset->m_Level = 77;
    asset->m_Blob = {1, 2, 3, 4, 5};
    asset->m_Other = asset;
    Vector<uint8_t, MemLabel::Serialization> bytes;
    StreamWriteTransfer write(bytes);
    asset->TransferBinaryWrite(write);
    for (size_t blockSize : {size_t(4), size_t(8), size_t(256), size_t(1) << 30}) {
        Asset* copy = CreateObjectAsleep<Asset>();
        MemoryCache cache(bytes, blockSize);
        StreamReadTransfer read(cache, 0, bytes.size());
        copy->TransferBinaryRead(read);
        EXPECT_EQ(read.GetPosition(), bytes.size());
        EXPECT_FALSE(read.IsOutOfBounds());
        EXPECT_EQ(copy->m_Name, "hello");
        EXPECT_EQ(copy->m_SubMeshes, asset->m_SubMeshes);
        EXPECT_EQ(copy->m_Floats, asset->m_Floats);
        EXPECT_EQ(copy->m_Set, asset->m_Set);
        EXPECT_EQ(copy->m_BurstCount, 2);
        EXPECT_EQ(copy->m_FontSize, 12);
        EXPECT_EQ(copy->m_Blob, asset->m_Blob);
        EXPECT_EQ(copy->m_Other.Deref(), asset);
    }
    Followed followed;
    PointerRemapTransfer look(followed, false), store(followed, true);
    InstanceID id = asset->GetInstanceID();
    asset->TransferReferences(look);
    EXPECT_EQ(followed.seen, (std::vector<std::pair<InstanceID, uint32_t>>{{id, kStrongReference}, {id, 0}}));
    EXPECT_EQ(asset->m_SetterCalls, 0);
    asset->TransferReferences(store);
    EXPECT_EQ(asset->m_Other.GetInstanceID(), id - 100);
    EXPECT_EQ(asset->m_SetterCalls, 1);
}

TEST_F(Objects, EveryDamagedStreamEnds) {
    Asset* asset = CreateObjectAsleep<Asset>();
    asset->m_Name = "hello";
    asset->m_SubMeshes.resize(3);
    asset->m_Floats = {{"a", 1}};
    Vector<uint8_t, MemLabel::Serialization> bytes;
    StreamWriteTransfer write(bytes);
    asset->TransferBinaryWrite(write);
    for (size_t i = 0; i < bytes.size(); ++i)
        for (int value : {0x7f, 0xff, 0x80}) {
            auto damaged = bytes;
            damaged[i] = uint8_t(value);
            Asset* copy = CreateObjectAsleep<Asset>();
            std::span<const uint8_t> part(damaged.data(), i % 2 ? damaged.size() : i);
            MemoryCache cache(part, 16);
            StreamReadTransfer read(cache, 0, cache.GetFileSize());
            copy->TransferBinaryRead(read);
            copy->CheckConsistency();
            DestroyObjectChecked(copy);
        }
    FreeDestroyedObjects();
    EXPECT_GT(TakeReports().size(), 10u);
}

static GameObject* MakeLevel(Asset* asset) {
    GameObject *a = GameObject::Create("a"), *b = GameObject::Create("b");
    b->AddComponent<UI::RectTransform>();
    b->GetTransform()->SetParent(a->GetTransform(), SetParentMode::KeepLocalPose);
    b->GetTransform()->SetLocalPosition({1, 2, 3});
    Listener* listener = a->AddComponent<Listener>();
    listener->m_Target = b->GetTransform();
    listener->m_Asset = asset;
    b->AddComponent<ScriptHost>();
    return a;
}

TEST_F(Objects, AHierarchyIsClonedWithItsInnerReferences) {
    Asset* asset = CreateObjectAsleep<Asset>();
    GameObject* a = MakeLevel(asset);
    GameObject* parent = GameObject::Create("parent");
    a->GetTransform()->SetParent(parent->GetTransform(), SetParentMode::KeepLocalPose);
    Log();
    GameObject* copy = DuplicateObject(*a);
    EXPECT_EQ(Log(), (Lines{"join"}));
    EXPECT_STREQ(copy->GetName(), "a(Clone)");
    EXPECT_EQ(copy->GetTransform()->GetParent(), nullptr);
    Transform* child = copy->GetTransform()->GetChild(0);
    EXPECT_NE(child, a->GetTransform()->GetChild(0));
    EXPECT_EQ(child->GetClassID(), 224);
    EXPECT_EQ(child->GetPosition(), (Vector3f{1, 2, 3}));
    auto* listener = copy->FindComponent<Listener>();
    EXPECT_EQ(listener->m_Target.Deref(), child);
    EXPECT_EQ(listener->m_Asset.Deref(), asset);
    EXPECT_EQ(parent->GetTransform()->GetChildCount(), 1u);
}

TEST_F(Objects, ALevelIsReadOnAnotherThreadAndWokenOnTheMainOne) {
    Asset* asset = CreateObjectAsleep<Asset>();
    asset->m_Name = "stone";
    GameObject* a = MakeLevel(asset);
    auto all = ObjectAccess::ObjectsOf(*a);
    all.push_back(asset);
    auto bytes = WriteSerializedFile(all);
    for (Object* object : all) DestroyObjectChecked(object);
    FreeDestroyedObjects();
    Log();

    MemoryCache cache(bytes, 7168, "level0");
    FileLoader loader(cache, 10000);
    ASSERT_TRUE(loader.IsOpen());
    ObjectLoader::installed = &loader;
    LoadedObjectQueue queue;
    std::thread([&] { loader.ReadAll(queue); }).join();
    EXPECT_EQ(InstanceIDMap::Find(loader.IDOf(1)), nullptr);
    queue.RegisterAll();
    queue.AwakeAll(kAwakeFromFileThreaded);
    EXPECT_EQ(Log(), (Lines{"threaded stone", "awake 3 stone", "join"}));
    auto* loaded = static_cast<GameObject*>(InstanceIDMap::Find(loader.IDOf(1)));
    EXPECT_STREQ(loaded->GetName(), "a");
    auto* listener = loaded->FindComponent<Listener>();
    EXPECT_EQ(listener->m_Target.Deref(), loaded->GetTransform()->GetChild(0));
    EXPECT_STREQ(listener->m_Asset->GetName(), "stone");
    EXPECT_EQ(listener->m_Target->GetPosition(), (Vector3f{1, 2, 3}));
    EXPECT_TRUE(TakeReports().empty());
    EXPECT_EQ(WriteSerializedFile(ObjectAccess::ObjectsOf(*loaded)).size() > 0, true);
    DestroyObjectChecked(loaded);
    EXPECT_EQ(PPtrToObject(loader.IDOf(1)), nullptr);
}

TEST_F(Objects, ObjectsLoadOnFirstUse) {
    Asset *x = CreateObjectAsleep<Asset>(), *y = CreateObjectAsleep<Asset>();
    x->m_Name = "x", y->m_Name = "y", x->m_Other = y, y->m_Other = x;
    Object* both[] = {x, y};
    auto bytes = WriteSerializedFile(both);
    MemoryCache cache(bytes, 256, "sharedassets0.assets");
    FileLoader loader(cache, 100);
    ObjectLoader::installed = &loader;
    PPtr<Asset> px(loader.IDOf(1)), py(loader.IDOf(2));
    EXPECT_STREQ(px->GetName(), "x");
    EXPECT_EQ(Log(), (Lines{"awake 1 x"}));
    EXPECT_EQ(PPtr<Transform>(loader.IDOf(2)).Deref(), nullptr); // of another class
    EXPECT_EQ(Log(), (Lines{"awake 1 y"}));
    DestroyObjectChecked(py);
    EXPECT_EQ(py.Deref(), nullptr);
    EXPECT_EQ(px->m_Other.Deref(), nullptr);
    DestroyObjectChecked(px);
    FreeDestroyedObjects();

    FileLoader again(cache, 1000);
    ObjectLoader::installed = &again;
    std::thread([&] { EXPECT_STREQ(PPtr<Asset>(again.IDOf(1))->m_Other->GetName(), "y"); }).join();
    EXPECT_EQ(InstanceIDMap::Find(again.IDOf(1)), nullptr);
    again.IntegrateLoadedObjects();
    EXPECT_NE(InstanceIDMap::Find(again.IDOf(1)), nullptr);
    EXPECT_EQ(Log(), (Lines{"threaded x", "threaded y", "awake 3 x", "awake 3 y"}));
}

TEST_F(Objects, DamagedFilesAreRefusedOrReadHarmlessly) {
    GameObject* a = MakeLevel(CreateObjectAsleep<Asset>());
    auto bytes = WriteSerializedFile(ObjectAccess::ObjectsOf(*a));
    for (size_t i = 0; i < bytes.size(); ++i) {
        auto damaged = bytes;
        damaged[i] ^= 0xff;
        MemoryCache cache(damaged, 256, "damaged");
        FileLoader loader(cache, 100000 + int(i) * 100);
        if (!loader.IsOpen()) continue;
        ObjectLoader::installed = &loader;
        LoadedObjectQueue queue;
        loader.ReadAll(queue);
        queue.RegisterAll();
        queue.AwakeAll(kAwakeFromFileThreaded);
        for (int id = 1; id < 8; ++id)
            if (auto* g = DynamicCast<GameObject>(InstanceIDMap::Find(loader.IDOf(id)))) {
                g->GetTransform()->GetPosition();
                g->IsActiveInHierarchy();
                DestroyObjectChecked(g);
            }
        for (int id = 1; id < 8; ++id) DestroyObjectChecked(InstanceIDMap::Find(loader.IDOf(id)));
        FreeDestroyedObjects();
        ObjectLoader::installed = nullptr;
        TakeReports();
        Log();
    }
}

TEST_F(Objects, AGameObjectLoadsWithItsWholeHierarchy) {
    GameObject* a = MakeLevel(nullptr);
    auto bytes = WriteSerializedFile(ObjectAccess::ObjectsOf(*a));
    DestroyObjectChecked(a);
    FreeDestroyedObjects();
    Log();
    MemoryCache cache(bytes, 256, "sharedassets1.assets");
    FileLoader loader(cache, 100);
    ObjectLoader::installed = &loader;
    auto child = PPtr<UI::RectTransform>(loader.IDOf(5)); // the deepest object first
    EXPECT_STREQ(child->GetParent()->GetName(), "a");
    EXPECT_EQ(Log(), Lines()); // an asset is never active
    EXPECT_NE(InstanceIDMap::Find(loader.IDOf(1)), nullptr);
}

TEST_F(Objects, WorkersUseWhatTheyFindWhileTheyHoldTheLock) {
    std::atomic<InstanceID> last = 0;
    std::atomic<bool> stop = false;
    std::atomic<long> seen = 0;
    std::vector<std::thread> workers;
    for (int i = 0; i < 4; ++i)
        workers.emplace_back([&] {
            while (!stop) {
                InstanceIDMap::Lock lock;
                if (auto* asset = DynamicCast<Asset>(InstanceIDMap::Find(last))) seen += long(asset->m_Blob.size());
            }
        });
    for (int i = 0; i < 20000; ++i) {
        Asset* asset = CreateObjectAsleep<Asset>();
        last = asset->GetInstanceID();
        DestroyObjectChecked(asset);
        FreeDestroyedObjects();
    }
    stop = true;
    for (std::thread& worker : workers) worker.join();
}

TEST_F(Objects, ADestructorMayWaitForAThreadThatNeedsTheMap) {
    Asset *outer = CreateObject<Asset>(), *inner = CreateObject<Asset>();
    inner->onDestructor = [] {
        InstanceIDMap::Unlock open; // two levels deep here
        std::thread([] {
            InstanceIDMap::Lock lock;
            InstanceIDMap::Find(-2);
        }).join();
    };
    outer->onDestructor = [&] {
        DestroyObjectChecked(inner);
        FreeDestroyedObjects();
    };
    DestroyObjectChecked(outer);
    FreeDestroyedObjects();
}

TEST_F(Objects, WakingMayDestroyAnything) {
    GameObject *a = GameObject::Create("a"), *b = GameObject::Create("b");
    b->GetTransform()->SetParent(a->GetTransform(), SetParentMode::KeepLocalPose);
    Listener *one = a->AddComponent<Listener>(), *two = b->AddComponent<Listener>();
    a->SetActive(false);
    Log();
    one->onJoin = [&] { DestroyObjectChecked(b); };
    a->SetActive(true);
    EXPECT_EQ(Log(), (Lines{"join"}));
    EXPECT_TRUE(two->IsDestroyed());
    one->onJoin = [&] { a->SetActive(false); }; // off again while it goes on
    a->SetActive(false);
    a->SetActive(true);
    EXPECT_EQ(Log(), (Lines{"leave", "join", "leave"}));
    EXPECT_FALSE(a->IsActiveInHierarchy());
}

struct Key {
    static constexpr const char* kTypeName = "Key";
    float time = 0;
    uint8_t mode = 0;
    OffsetArray<float> values;
    template <class K> void Transfer(K& t) {
        t.Transfer(mode, "mode");
        t.Align();
        t.Transfer(time, "time");
        t.Transfer(values, "values");
    }
};
struct Clip {
    static constexpr const char* kTypeName = "Clip";
    int id = 0;
    OffsetArray<Key> keys;
    template <class K> void Transfer(K& t) {
        t.Transfer(keys, "keys");
        t.Transfer(id, "id");
    }
};

TEST(PackedBlob, StructuresThatOwnNothingAreReadAndPackedByTheSameDescription) {
    float values[] = {1, 2, 3};
    Key keys[2];
    keys[0].time = 5, keys[1].time = 6, keys[1].mode = 7;
    keys[1].values.Point(values, 3);
    Clip clip;
    clip.id = 42;
    clip.keys.Point(keys, 2);
    Vector<uint8_t, MemLabel::Serialization> bytes;
    StreamWriteTransfer write(bytes);
    clip.Transfer(write);
    MemoryCache cache(bytes);
    StreamReadTransfer read(cache, 0, bytes.size());
    StreamReadTransfer::Arena arena;
    read.arena = &arena;
    Clip copy;
    copy.Transfer(read);
    Vector<uint8_t> blob;
    PackedBlobTransfer pack(blob);
    pack.TransferRoot(copy);
    Vector<uint8_t> moved = blob;
    Clip& packed = *reinterpret_cast<Clip*>(moved.data());
    EXPECT_EQ(packed.id, 42);
    EXPECT_EQ(packed.keys.begin()[1].time, 6);
    EXPECT_EQ(packed.keys.begin()[1].mode, 7);
    EXPECT_EQ(packed.keys.begin()[1].values.begin()[2], 3);
    EXPECT_EQ(packed.keys.begin()[0].values.count, 0u);
}
