#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Tests/Objects/World.h"

namespace World {
using Half = ::Script::ScriptObject;

struct FakeScripting final : IScripting {
    FakeScripting() { installed = this; }
    std::map<const Half*, int> m_References; // number of script references to each half
    std::map<Object*, std::vector<InstanceID>> m_Fields;
    void ReleaseScriptHalf(Object& object, Half&) override { Log(std::string("half of ") + object.GetName()); }
    int CountReferences(const Half& half) override { return m_References[&half]; }
    std::vector<InstanceID> GetReferencesOfFields(Object& object) override { return m_Fields[&object]; }
};

struct UnusedAssets : ObjectModelTest {
    FakeFile file;
    Picture* Load(InstanceID id, const char* name) {
        file.Store<Picture>(id, name);
        return PPtr<Picture>(id);
    }
    static std::vector<std::string> NamesLeft() {
        UnloadUnusedAssets();
        std::vector<std::string> names;
        for (Picture* picture : FindObjectsOfClass<Picture>(true)) names.push_back(picture->GetName());
        return names;
    }
};

TEST_F(UnusedAssets, WhatTheSceneRefersToStaysWithAllItNeeds) {
    Picture *used = Load(2, "used"), *needed = Load(4, "needed"), *one = Load(6, "one"), *two = Load(8, "two");
    Load(10, "kept")->SetHideFlags(kHideAndDontSave);
    used->m_Next = needed, needed->m_Next = used;
    one->m_Next = two, two->m_Next = one; // a cycle that nothing else refers to
    Listener* listener = MakeListener("scene");
    listener->m_Picture = used;
    EXPECT_THAT(NamesLeft(), ElementsAre("used", "needed", "kept"));
    EXPECT_STREQ(PPtr<Picture>(InstanceID(6))->GetName(), "one"); // loads again from its file
    DestroyObjectChecked(listener->GetGameObject());
    EXPECT_THAT(NamesLeft(), ElementsAre("kept"));
    FreeDestroyedObjects();
}

TEST_F(UnusedAssets, PrefabsAreKeptOrUnloadedAsAWhole) {
    Listener* one = MakeListener("one", Make("root of one"));
    Listener* other = MakeListener("other");
    for (Listener* each : {one, other})
        for (Object* object : ObjectAccess::ObjectsOf(*each->GetGameObject())) object->MarkPersistent(true);
    GameObject* root = one->GetGameObject()->GetTransform()->GetParent()->GetGameObject();
    for (Object* object : ObjectAccess::ObjectsOf(*root)) object->MarkPersistent(true);
    MakeListener("scene")->m_Target = one->GetGameObject()->GetTransform();
    UnloadUnusedAssets();
    EXPECT_FALSE(root->IsDestroyed());
    EXPECT_TRUE(other->IsDestroyed());
}

TEST_F(UnusedAssets, WhatScriptsHoldStaysUnlessTheHolderIsUnused) {
    FakeScripting scripting;
    Picture *held = Load(2, "held"), *field = Load(4, "field"), *holder = Load(6, "holder"),
            *orphan = Load(8, "orphan");
    for (Picture* each : {held, field, holder, orphan}) each->SetScriptingObject(reinterpret_cast<Half*>(each));
    scripting.m_References[reinterpret_cast<Half*>(held)] = 1;   // by a variable
    scripting.m_References[reinterpret_cast<Half*>(orphan)] = 2; // by two fields of an unused asset
    scripting.m_Fields[held] = {4};
    scripting.m_References[reinterpret_cast<Half*>(field)] = 1;
    scripting.m_Fields[holder] = {8, 8};
    EXPECT_THAT(NamesLeft(), ElementsAre("held", "field"));
    EXPECT_THAT(TakeLog(), testing::IsSupersetOf({"half of holder", "half of orphan"}));
    m_Model.reset();
}
} // namespace World
