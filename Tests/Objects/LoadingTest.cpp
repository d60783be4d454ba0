#include "Runtime/Objects/Loading/Duplicate.h"
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Objects/World.h"
#include <random>

namespace World {
class RenderSettings : public LevelGameManager {
    ENGINE_CLASS(RenderSettings, LevelGameManager, 104)
public:
    void AwakeAfterLoad(AwakeMode mode) override { Log("settings awake " + std::to_string(mode)); }
};
template <class Kind> void RenderSettings::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(RenderSettings)

struct Loading : ObjectModelTest {
    Loading() {
        m_Model.reset();
        m_Model.reset(new ObjectModel({RegisterObjects, Register, ClassRegistry::AddClass<RenderSettings>}));
        TakeLog();
    }
    static Object* MakeUnseen(ClassID id) { return ClassRegistry::CreateObject(id, ObjectAccess::NextRunTimeID()); }
};

TEST_F(Loading, KindsOfObjectsWakeInTheirOrder) {
    LoadedObjectQueue queue;
    Script* late = static_cast<Script*>(MakeUnseen(Script::kClassID));
    Script* early = static_cast<Script*>(MakeUnseen(Script::kClassID));
    Script* same = static_cast<Script*>(MakeUnseen(Script::kClassID));
    early->m_Order = -100;
    for (Object* object : {static_cast<Object*>(late), static_cast<Object*>(early), static_cast<Object*>(same)})
        queue.Add(object);
    queue.Add(MakeUnseen(Picture::kClassID));
    queue.Add(MakeUnseen(RenderSettings::kClassID));
    queue.RegisterAll();
    std::vector<Object*> scripts;
    queue.AwakeAll(kAwakeFromFileThreaded);
    for (auto& entry : queue.GetBucket(LoadedObjectQueue::kScripts)) scripts.push_back(entry.object);
    EXPECT_THAT(scripts, ElementsAre(early, late, same)); // run-time IDs count down, so late is older than same
    EXPECT_THAT(TakeLog(),
                ElementsAre("settings awake 3", "awake 3 ", "script awake ", "script awake ", "script awake "));
}

TEST_F(Loading, LevelsBringTheirManagersOrGetNewOnes) {
    LoadedObjectQueue queue;
    SetUpLevelManagers(queue);
    GameManager* made = GetManagerInSlot(ManagerSlot::RenderSettings);
    ASSERT_NE(made, nullptr);
    EXPECT_THAT(CollectLevelManagerIDs(), ElementsAre(made->GetInstanceID()));
    Object* loaded = MakeUnseen(RenderSettings::kClassID);
    queue.Add(loaded);
    queue.RegisterAll();
    SetUpLevelManagers(queue);
    EXPECT_EQ(GetManagerInSlot(ManagerSlot::RenderSettings), loaded);
    EXPECT_TRUE(made->IsDestroyed());
    EXPECT_TRUE(queue.GetBucket(LoadedObjectQueue::kManagers).empty());
    DestroyLevelManagers();
    EXPECT_EQ(GetManagerInSlot(ManagerSlot::RenderSettings), nullptr);
    EXPECT_NE(GetManagerInSlot(ManagerSlot::TagManager), nullptr);
}

TEST_F(Loading, GlobalManagersComeFromTheMainFile) {
    FakeFile file;
    TagManager* before = &GetTagManager();
    file.m_List = {{2, TagManager::kClassID}, {4, Picture::kClassID}};
    file.Store<TagManager>(2, "");
    EXPECT_EQ(PlayerLoadGlobalManagers("mainData"), "");
    EXPECT_NE(&GetTagManager(), before);
    EXPECT_EQ(GetTagManager().GetInstanceID(), 2);
    EXPECT_EQ(CreateObject<Picture>()->GetInstanceID(), -10002);
    EXPECT_EQ(PreloadEarlyGlobalManagers("mainData"), ""); // their classes aren't registered here
}

/// Replaces some references by others, as a damaged or hostile file might.
struct Damage final : GenerateIDFunctor {
    std::minstd_rand random;
    std::vector<InstanceID> ids{0, 12345}; // null, and an unknown object
    explicit Damage(unsigned seed) : random(seed) {}
    InstanceID GenerateInstanceID(InstanceID id, uint32_t) override {
        return random() % 4 ? id : ids[random() % ids.size()];
    }
};

TEST_F(Loading, BrokenHierarchiesAreRepaired) {
    for (unsigned seed = 0; seed < 500; ++seed) {
        std::vector<GameObject*> gameObjects;
        for (int i = 0; i < 8; ++i) {
            gameObjects.push_back(Make("part", i ? gameObjects[size_t(i) / 2] : nullptr));
            gameObjects.back()->AddComponent<Script>();
            if (i == 3) gameObjects.back()->AddComponent<Rect>();
        }
        Damage damage(seed);
        std::vector<Object*> all;
        for (Object* object : ObjectAccess::ObjectsOf(*gameObjects[0])) {
            all.push_back(object);
            damage.ids.push_back(object->GetInstanceID());
        }
        PointerRemapTransfer replace(damage, true);
        for (Object* object : all) object->TransferReferences(replace);
        ObjectAccess::RepairLinks(all);

        for (GameObject* g : gameObjects) {
            ASSERT_FALSE(g->IsDestroyed());
            int transforms = 0;
            for (auto& entry : g->GetComponents()) {
                ASSERT_EQ(entry.component->GetGameObject(), g);
                ASSERT_FALSE(entry.component->IsDestroyed());
                transforms += ClassRegistry::IsDerivedFrom(entry.classID, Transform::kClassID);
            }
            ASSERT_EQ(transforms, 1);
            Transform* transform = g->GetTransform();
            ASSERT_TRUE(transform && ClassRegistry::IsDerivedFrom(transform->GetClassID(), Transform::kClassID));
            ASSERT_LT(transform->GetDepth(), 8); // there is no cycle
            for (size_t i = 0; i < transform->GetChildCount(); ++i)
                ASSERT_EQ(transform->GetChild(i)->GetParent(), transform);
        }
        for (Object* object : all) ASSERT_FALSE(object->IsMarked());
        for (GameObject* g : gameObjects) DestroyObjectChecked(g);
        FreeDestroyedObjects();
        TakeReports();
    }
}

TEST_F(Loading, CopiesReferToEachOther) {
    Picture* picture = CreateObject<Picture>();
    Listener* listener = MakeListener("top", Make("outside"));
    GameObject* below = Make("below", listener->GetGameObject());
    below->SetTag(6);
    listener->m_Target = below->GetTransform();
    listener->m_Picture = picture;
    Listener* copy = DuplicateObject(*listener);
    GameObject* top = copy->GetGameObject();
    EXPECT_THAT(TakeLog(), ElementsAre("top(Clone) joins"));
    EXPECT_EQ(top->GetTransform()->GetParent(), nullptr);
    EXPECT_EQ(copy->m_Target, top->GetTransform()->GetChild(0));
    EXPECT_NE(copy->m_Target, listener->m_Target);
    EXPECT_EQ(copy->m_Target->GetGameObject()->GetTag(), 6);
    EXPECT_EQ(copy->m_Picture, picture);
    EXPECT_EQ(listener->GetGameObject()->GetTransform()->GetParent()->GetChildCount(), 1u);

    Object* placed = DuplicateObjectAtPose(*below, {1, 2, 3}, {});
    EXPECT_EQ(static_cast<GameObject*>(placed)->GetTransform()->GetPosition(), (Vector3f{1, 2, 3}));
    picture->SetName("stone");
    EXPECT_STREQ(DuplicateObject(*picture)->GetName(), "stone(Clone)");
}

TEST_F(Loading, GameObjectsOfAssetFilesAreNeverActive) {
    Listener* listener = MakeListener("template");
    GameObject* asset = listener->GetGameObject();
    for (Object* object : ObjectAccess::ObjectsOf(*asset)) object->MarkPersistent(true);
    asset->SetActive(false);
    asset->SetActive(true);
    EXPECT_FALSE(asset->IsActiveInHierarchy());
    EXPECT_TRUE(DuplicateObject(*asset)->IsActiveInHierarchy());
}
} // namespace World
