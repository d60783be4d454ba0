// Objects as scripts hold, find, copy and destroy them.
#include "ScriptApi/Object/LayerMask.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "Tests/Scripting/Recorder.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;

// A reference to a destroyed object compares equal to null, yet a few calls still work on it until
// the frame ends.
TEST(ScriptObjects, DestroyedOnesEqualNull) {
    ScriptWorld world;
    auto one = New<GameObject>("One"), other = New<GameObject>("Other");
    const int32_t id = one->GetInstanceID();
    EXPECT_TRUE(one && one != other && one != nullptr);
    EXPECT_TRUE(one->Equals(&*one) && !one->Equals(nullptr));
    EXPECT_EQ(one->ToString(), "One (UlmarEngine.GameObject)");

    Object::DestroyImmediate(one);
    Object::DestroyImmediate(one); // nothing happens
    // The living object still differs from the destroyed one; once both are destroyed they compare
    // equal, since both count as null.
    EXPECT_TRUE(!one && one == nullptr && one != other);
    EXPECT_TRUE(one->Equals(nullptr));
    EXPECT_EQ(one->GetInstanceID(), id); // callable until the frame ends
    EXPECT_EQ(one->ToString(), "null");
    // Unlike the ID and ToString, the name is out of reach right after destruction.
    EXPECT_THROW(one->name(), NullReferenceException);
    // A destroyed object and a reference that was never set fail with different exceptions.
    EXPECT_THROW(Object::Instantiate(one), NullReferenceException);
    EXPECT_THROW(Object::Instantiate(Ref<GameObject>()), ArgumentException);
    Object::DestroyImmediate(other);
    EXPECT_EQ(one, other);
    world.RunFrame();
    // RunFrame ended the frame, so now even the ID throws.
    EXPECT_THROW(one->GetInstanceID(), NullReferenceException);

    // Made with New, a component has no engine object behind it: it equals null, but can still be
    // called and gives the ID 0.
    auto unbound = New<Recorder>(); // only the engine makes components
    EXPECT_TRUE(unbound == nullptr && unbound->GetInstanceID() == 0);
}

TEST(ScriptObjects, Names) {
    ScriptWorld world;
    auto unnamed = New<GameObject>();
    EXPECT_EQ(unnamed->name(), "New Game Object");
    EXPECT_TRUE(unnamed->transform());
    unnamed->SetName("Tür");
    // A component answers with the name of its game object.
    EXPECT_EQ(unnamed->transform()->name(), "Tür");
    EXPECT_EQ(GameObject::Find("Tür"), unnamed);
    auto child = New<GameObject>("Griff");
    child->transform()->SetParent(unnamed->transform());
    // A slash leads from parent to child. At the start it asks for an object without a parent, so
    // the child "Griff" isn't found that way.
    EXPECT_EQ(GameObject::Find("Tür/Griff"), child);
    EXPECT_EQ(GameObject::Find("/Griff"), nullptr);

    EXPECT_EQ(child->transform()->tag(), "Untagged");
    EXPECT_THROW(child->transform()->SetTag("Nonsense"), UlmarException);
    // The unknown name adds nothing to the mask, and "Default" is layer 0, so the result is 1 << 0
    // = 1.
    EXPECT_EQ(LayerMask::GetMask({"Default", "Nonsense"}), 1);
    EXPECT_EQ(LayerMask::NameToLayer(LayerMask::LayerToName(5)), 5);
    // Layers run from 0 to 31. The value 32 is reported and the layer stays 0.
    child->SetLayer(32);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("[0...31]")));
    EXPECT_EQ(child->layer(), 0);
}

// References inside the copied hierarchy must lead to the copies, while those pointing out of it
// keep their target.
TEST(ScriptObjects, CopiesKeepTheirFieldsAndTheirOwnHierarchy) {
    ScriptWorld world;
    auto outside = world.Add<Recorder>("Outside");
    auto parent = world.Add<Recorder>("Parent"), child = world.Add<Recorder>("Child");
    child->transform()->SetParent(parent->transform());
    parent->label = "p", parent->number = 7, parent->other = child;
    child->other = outside;
    // Discards the messages from setting up, so that the next Take shows just those from
    // Instantiate.
    Recorder::Take();

    auto copy = Object::Instantiate(parent);
    // The prefix "p" shows that the label was copied before Awake ran. The child's label is empty,
    // so its messages have no prefix.
    EXPECT_EQ(Recorder::Take(), "pAwake pOnEnable Awake OnEnable"); // within Instantiate, with their fields
    EXPECT_EQ(copy->name(), "Parent(Clone)");
    EXPECT_EQ(copy->number, 7);
    EXPECT_NE(copy->other, child);
    // The reference now leads to the copied child, recognizable by its parent, the copy's own
    // transform.
    EXPECT_EQ(copy->other->transform()->parent(), copy->transform());
    EXPECT_EQ(copy->other->other, outside);

    auto placed = Object::Instantiate(parent->gameObject(), {1, 2, 3}, Quaternion::identity());
    EXPECT_EQ(placed->transform()->position().z, 3);
    EXPECT_EQ(placed->GetComponent<Recorder>()->label, "p");
}

namespace {
// An interface that knows nothing of components. GetComponent can still search for it, because
// Door names it with Implements.
class IDoor {
public:
    virtual ~IDoor() = default;
    virtual int Open() = 0;
    static void Describe(Description<IDoor>& type) { type.Struct("IDoor"); }
};
// Can be found as Door, as Recorder, as ScriptBehaviour and as IDoor.
class Door : public Recorder, public IDoor {
public:
    static void Describe(Description<Door>& type) {
        type.Class<Recorder>("Door");
        type.Implements<IDoor>();
    }
    // Returns a field that the test sets, so the result 5 proves that the interface pointer leads
    // to the right object.
    int Open() override { return number; }
};
} // namespace

TEST(ScriptObjects, FindComponents) {
    ScriptWorld world;
    // A chain of three with a recorder at the top, a door at the bottom and no script in the
    // middle.
    auto root = New<GameObject>("Root"), middle = New<GameObject>("Middle"), leaf = New<GameObject>("Leaf");
    middle->transform()->SetParent(root->transform());
    leaf->transform()->SetParent(middle->transform());
    auto door = leaf->AddComponent<Door>();
    auto recorder = root->AddComponent<Recorder>();
    door->number = 5;

    EXPECT_EQ(leaf->GetComponent<Recorder>(), door);
    EXPECT_EQ(leaf->GetComponent<IDoor>()->Open(), 5);
    EXPECT_EQ(leaf->GetComponent<ScriptBehaviour>(), door);
    EXPECT_EQ(leaf->GetComponent<Transform>(), leaf->transform());
    EXPECT_EQ(middle->GetComponent<Recorder>(), nullptr);
    EXPECT_EQ(root->GetComponentInChildren<Door>(), door);
    // The search upwards begins with the object itself, so the door finds itself before the
    // recorder on the root.
    EXPECT_EQ(door->GetComponentInParent<Recorder>(), door);
    EXPECT_EQ(middle->GetComponentInParent<Recorder>(), recorder);
    // From the top down, whereas the search in parents below gives the nearest first.
    EXPECT_THAT(root->GetComponentsInChildren<Recorder>(), ElementsAre(recorder, door));
    // Three transforms, the recorder and the door make 5.
    EXPECT_EQ(root->GetComponentsInChildren<Component>().Count(), 5);
    List<Ref<Recorder>> found;
    leaf->GetComponentsInParent(true, found);
    EXPECT_THAT(found, ElementsAre(door, recorder));
    // A null type is an error of the caller and throws, unlike a type that is merely not found.
    EXPECT_THROW(root->GetComponent(nullptr), ArgumentException);

    // Makes the leaf inactive along with it. The door is then found just by the search that passes
    // true to include inactive objects.
    middle->SetActive(false);
    EXPECT_EQ(root->GetComponentInChildren<Door>(), nullptr);
    EXPECT_EQ(root->GetComponentsInChildren<Door>().Count(), 0);
    EXPECT_EQ(root->GetComponentsInChildren<Door>(true).Count(), 1);
    EXPECT_EQ(Object::FindObjectOfType<Door>(), nullptr);
    EXPECT_EQ(Object::FindObjectOfType<Recorder>(), recorder);
    // Middle and Leaf are inactive, which leaves the root.
    EXPECT_EQ(Object::FindObjectsOfType(&TypeOf<GameObject>()).Count(), 1);
    // Vector3 is no engine object, so the result is empty and a report names the type.
    EXPECT_EQ(Object::FindObjectsOfType(&TypeOf<Vector3>()).Count(), 0);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Type is UlmarEngine.Vector3.")));
}

TEST(ScriptObjects, ComponentsThatTheEngineLacksAreNotFound) {
    ScriptWorld world; // without physics
    auto plain = New<GameObject>("Plain");
    EXPECT_EQ(plain->GetComponent<Rigidbody>(), nullptr); // and not the Transform, the only component
    EXPECT_EQ(plain->GetComponents<Rigidbody>().Count(), 0);
    EXPECT_EQ(Object::FindObjectOfType<Rigidbody>(), nullptr);
    // The single report below comes from this call; the searches above return null or nothing
    // without one.
    EXPECT_EQ(plain->AddComponent<Rigidbody>(), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre("Can't add component 'UlmarEngine.Rigidbody' to 'Plain' because there is "
                                           "no such component."));
}

namespace {
// Allows one instance per game object; a second AddComponent returns null with a report.
class Engine : public ScriptBehaviour {
public:
    static void Describe(Description<Engine>& type) {
        type.Class<ScriptBehaviour>("Engine", DisallowMultipleComponent());
    }
};
// Adding it brings an Engine along. The Transform it also requires is there already, as a game
// object has one from the start.
class Car : public ScriptBehaviour {
public:
    static void Describe(Description<Car>& type) {
        type.Class<ScriptBehaviour>("Car", RequireComponent{&TypeOf<Engine>(), &TypeOf<Transform>()});
    }
};
} // namespace

TEST(ScriptObjects, AddWhatAScriptRequires) {
    ScriptWorld world;
    auto car = world.Add<Car>("Car");
    ASSERT_TRUE(car->GetComponent<Engine>());
    EXPECT_EQ(car->gameObject()->AddComponent<Engine>(), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Can't add component 'Engine' to 'Car'")));
    // Refused with a report as long as the car needs the engine.
    Object::DestroyImmediate(car->GetComponent<Engine>());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("'Car' depends on it")));
}

namespace {
// Data object that logs its life cycle. The log is static, so it can be read after the object is
// destroyed.
class Settings : public ScriptableObject {
public:
    static void Describe(Description<Settings>& type) {
        type.Class<ScriptableObject>("Game.Settings");
        type.Method("Awake", &Settings::Awake);
        type.Method("OnEnable", &Settings::OnEnable);
        type.Method("OnDisable", &Settings::OnDisable);
    }
    static inline std::string log;

private:
    void Awake() { log += "a"; }
    void OnEnable() { log += "e"; }
    // Reads the name, which therefore has to be available while the object is being destroyed.
    void OnDisable() { log += "d" + name().Utf8(); }
};
} // namespace

TEST(ScriptObjects, DataObjects) {
    ScriptWorld world;
    auto settings = ScriptableObject::CreateInstance<Settings>();
    // Both handlers have run by the time CreateInstance returns.
    EXPECT_EQ(std::exchange(Settings::log, ""), "ae");
    settings->SetName("s");
    Object::DestroyImmediate(settings);
    EXPECT_EQ(std::exchange(Settings::log, ""), "ds");
    EXPECT_EQ(settings, nullptr);

    // A ScriptableObject is no component, so it can't be added to a game object.
    EXPECT_EQ(New<GameObject>("Car")->AddComponent(&TypeOf<Settings>()), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Can't add component 'Game.Settings' to 'Car'")));
    // The name is accepted with and without its namespace.
    EXPECT_TRUE(ScriptableObject::CreateInstance("Game.Settings"));
    EXPECT_TRUE(ScriptableObject::CreateInstance("Settings"));
    EXPECT_TRUE(ScriptableObject::CreateInstance(&TypeOf<Settings>()).As<Settings>());
    EXPECT_EQ(ScriptableObject::CreateInstance("Nonsense"), nullptr);
    // This type exists but is a component, so its report differs from the one for an unknown name.
    EXPECT_EQ(ScriptableObject::CreateInstance("Recorder"), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("because there is no script with that name"),
                                           HasSubstr("needs to derive from ScriptableObject")));
    // Unlike a component made with New, this one is usable and has an ID, but the wrong way of
    // making it is reported.
    auto made = New<Settings>();
    EXPECT_TRUE(made && made->GetInstanceID());
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("must be instantiated using the ScriptableObject.CreateInstance "
                                                     "method instead of new Settings.")));
}
