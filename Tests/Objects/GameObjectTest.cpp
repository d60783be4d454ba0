#include "Runtime/Objects/ComponentRules.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/Loading/KeptObjects.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Tests/Objects/World.h"

namespace World {
TEST_F(ObjectModelTest, BehavioursJoinAndLeaveAsTheirGameObjectGoesOnAndOff) {
    Listener* a = MakeListener("a");
    Listener* b = MakeListener("b", a->GetGameObject());
    a->GetGameObject()->SetActive(false);
    EXPECT_THAT(TakeLog(), ElementsAre("a leaves", "b leaves"));
    EXPECT_TRUE(b->GetGameObject()->IsActiveSelf());
    b->SetEnabled(false);
    a->GetGameObject()->SetActive(true);
    EXPECT_THAT(TakeLog(), ElementsAre("a joins"));
    b->SetEnabled(true);
    EXPECT_THAT(TakeLog(), ElementsAre("b joins"));
    b->GetGameObject()->GetTransform()->SetParent(nullptr, SetParentMode::KeepLocalPose); // stays active
    EXPECT_THAT(TakeLog(), ElementsAre("b moved 43"));
}

TEST_F(ObjectModelTest, UpdatingBehavioursMayChangeWhoElseIsUpdated) {
    Listener *a = MakeListener("a"), *b = MakeListener("b"), *early = MakeListener("early");
    early->m_Node.Leave();
    GetBehaviourManager().InsertBehaviourNode(early->m_Node, -1);
    early->m_OnUpdate = [&] { Make("opened")->AddComponent<Listener>(); };
    a->m_OnUpdate = [&] {
        a->SetEnabled(false);
        DestroyObjectChecked(b);
        Make("late")->AddComponent<Listener>();
    };
    GetBehaviourManager().Update();
    EXPECT_THAT(TakeLog(), ElementsAre("early updated", "opened joins", "a updated", "a leaves", "b leaves",
                                       "late joins", "opened updated"))
        << "what opens before its turn must update in the same frame";
    early->m_OnUpdate = nullptr;
    GetBehaviourManager().Update();
    EXPECT_THAT(TakeLog(), ElementsAre("early updated", "opened updated", "late updated"));
}

TEST_F(ObjectModelTest, WakingMayDestroyAndSwitchAnything) {
    Listener* a = MakeListener("a");
    Listener* b = MakeListener("b", a->GetGameObject());
    a->GetGameObject()->SetActive(false);
    TakeLog();
    a->m_OnJoin = [&] { DestroyObjectChecked(b->GetGameObject()); };
    a->GetGameObject()->SetActive(true);
    EXPECT_THAT(TakeLog(), ElementsAre("a joins"));
    EXPECT_TRUE(b->IsDestroyed());
    a->m_OnJoin = [&] { a->GetGameObject()->SetActive(false); };
    a->GetGameObject()->SetActive(false);
    a->GetGameObject()->SetActive(true);
    EXPECT_THAT(TakeLog(), ElementsAre("a leaves", "a joins", "a leaves"));
    EXPECT_FALSE(a->IsActive());
}

TEST_F(ObjectModelTest, TheHierarchyHoldsStillWhileItIsSwitchedOrDestroyed) {
    Listener* parent = MakeListener("parent");
    Listener* child = MakeListener("child", parent->GetGameObject());
    GameObject* other = Make("other");
    bool moved = true;
    child->m_OnLeave = [&] {
        moved = child->GetGameObject()->GetTransform()->SetParent(other->GetTransform(), SetParentMode::KeepLocalPose);
    };
    parent->GetGameObject()->SetActive(false);
    EXPECT_FALSE(moved);
    EXPECT_THAT(TakeReports(),
                ElementsAre("Cannot change GameObject hierarchy while activating or deactivating the parent."));
    parent->GetGameObject()->SetActive(true);
    moved = true;
    child->m_OnWillBeDestroyed = [&] { EXPECT_EQ(child->GetGameObject()->AddComponent<Listener>(), nullptr); };
    DestroyObjectChecked(parent->GetGameObject());
    EXPECT_FALSE(moved);
    EXPECT_TRUE(child->IsDestroyed());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("the game object is being destroyed")));
}

TEST_F(ObjectModelTest, ComponentsFollowTheRulesOfTheirClasses) {
    ComponentRules::Require(Listener::kClassID, Script::kClassID);
    ComponentRules::AllowOnlyOne(Script::kClassID);
    GameObject* g = Make("g");
    auto* listener = g->AddComponent<SubListener>(); // inherits the rule of its base
    Component* script = g->FindComponent<Script>();
    ASSERT_TRUE(listener && script);
    EXPECT_EQ(g->GetComponents()[1].component, script); // the required component was added first
    DestroyObjectChecked(script);
    EXPECT_FALSE(script->IsDestroyed());
    std::string error;
    EXPECT_EQ(g->AddComponentWithChecks({Script::kClassID}, error), nullptr);
    EXPECT_THAT(error, HasSubstr("conflicts with the existing 'Script'"));
    EXPECT_EQ(g->AddComponent(Transform::kClassID), nullptr);
    EXPECT_EQ(g->AddComponent(Behaviour::kClassID), nullptr);
    EXPECT_EQ(g->AddComponent(Picture::kClassID), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'SubListener' depends on it"), HasSubstr("conflicts"),
                                           HasSubstr("no such component"), HasSubstr("no such component")));
    DestroyObjectChecked(listener);
    DestroyObjectChecked(script);
    EXPECT_EQ(g->GetComponents().size(), 1u);
}

TEST_F(ObjectModelTest, ComponentsAreFoundHereAboveAndBelow) {
    Listener* a = MakeListener("a");
    GameObject *b = Make("b", a->GetGameObject()), *c = Make("c", b);
    auto* sub = c->AddComponent<SubListener>();
    EXPECT_EQ(c->FindComponent<Listener>(), sub);
    EXPECT_EQ(c->FindComponentOfExactClass(Listener::kClassID), nullptr);
    EXPECT_EQ(c->FindComponentInParents(Listener::kClassID), a);
    b->SetActive(false);
    Vector<Component*> active, all, exact;
    a->GetGameObject()->CollectComponentsInHierarchy(false, Listener::kClassID, active);
    a->GetGameObject()->CollectComponentsInHierarchy(true, Listener::kClassID, all);
    a->GetGameObject()->CollectExactComponentsInHierarchy(Listener::kClassID, exact);
    EXPECT_THAT(active, ElementsAre(a));
    EXPECT_THAT(all, ElementsAre(a, sub));
    EXPECT_THAT(exact, ElementsAre(a));
}

TEST_F(ObjectModelTest, GameObjectsAreFoundByPathWhileTheyAreActive) {
    GameObject *house = Make("house"), *door = Make("door", house), *odd = Make("a/b"), *handle = Make("handle", door);
    odd->SetTag(GetTagManager().TagFromName("Player"));
    struct {
        const char* path;
        GameObject* found;
    } cases[] = {
        {"house", house},          {"door", door},   {"/house", house}, {"/door", nullptr}, {"house/door", door},
        {"door/handle", handle},   {"a/b", odd},     {"a", nullptr},    {"", nullptr},      {"/", nullptr},
        {"house/handle", nullptr}, {"hous", nullptr}};
    for (auto [path, found] : cases)
        EXPECT_EQ(GameObjectFindByPath(path), found ? found->GetTransform() : nullptr) << path;
    EXPECT_THAT(FindGameObjectsWithTag(odd->GetTag()), ElementsAre(odd));
    door->SetActive(false);
    EXPECT_EQ(GameObjectFindByPath("house/door"), nullptr);
    DestroyObjectChecked(odd);
    EXPECT_EQ(GameObjectFindByPath("a/b"), nullptr);
}

TEST_F(ObjectModelTest, TagsLayersAndSortingLayersHaveNames) {
    const TagManager& tags = GetTagManager();
    EXPECT_EQ(tags.NameOfTag(tags.TagFromName("MainCamera")), "MainCamera");
    EXPECT_EQ(tags.TagFromName("Dragon"), -1);
    EXPECT_EQ(tags.NameOfTag(20000), "");
    EXPECT_EQ(tags.LayerFromName("Default"), 0);
    EXPECT_EQ(tags.LayerFromName(""), -1);
    EXPECT_EQ(tags.NameOfLayer(32), "");
    EXPECT_EQ(tags.ValueOfSortingLayerUniqueID(0), 0);
    GameObject* g = Make("g");
    g->SetLayer(31);
    g->SetLayer(32);
    EXPECT_EQ(g->GetLayer(), 31);
    EXPECT_THAT(TakeReports(), ElementsAre("Layer index out of bounds", HasSubstr("can only be in one layer")));
}

TEST_F(ObjectModelTest, KeptObjectsBringTheirHierarchy) {
    GameObject *root = Make("root"), *a = Make("a", root), *lost = Make("lost");
    Picture* picture = CreateObject<Picture>();
    for (Object* object : {static_cast<Object*>(a->GetTransform()), static_cast<Object*>(root),
                           static_cast<Object*>(picture), static_cast<Object*>(lost)})
        MarkDontDestroyOnLoad(*object);
    DestroyObjectChecked(lost);
    EXPECT_THAT(CollectKeptObjects(), ElementsAre(root, root->GetTransform(), a, a->GetTransform(), picture));
    ForgetKeptObjects();
    EXPECT_THAT(CollectKeptObjects(), IsEmpty());
}
} // namespace World
