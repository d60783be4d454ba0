#pragma once
#include "Runtime/Objects/Loading/ObjectLoader.h"
#include "Runtime/Objects/Managers/BehaviourManager.h"
#include "Runtime/Objects/NamedObject.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/Transform.h"
#include "Tests/Support/Reports.h"
#include <functional>
#include <gmock/gmock.h>
#include <map>

// What the tests of the object model have in common: a few classes that log what happens to them, and a fixture.
namespace World {
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

void Log(std::string line);
std::vector<std::string> TakeLog();

class Picture : public NamedObject { // an asset that may refer to another one
    ENGINE_CLASS(Picture, NamedObject, 1001)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Texture;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;
    PPtr<Picture> m_Next;
    std::function<void()> m_OnRelease, m_OnDestructor;
    ~Picture() override;
};

inline constinit Message<> kOnPoke("OnPoke", kToScripts);
inline constinit Message<Picture*> kOnPictureChanged("OnPictureChanged");

class Listener : public Behaviour {
    ENGINE_CLASS(Listener, Behaviour, 1002)
public:
    void Poked();
    void PictureChanged(Picture* picture);
    void TransformChanged(int changes);
    void Update() override;
    void WillBeDestroyed() override;
    void JoinManager() override;
    void LeaveManager() override;
    std::function<void()> m_OnPoke, m_OnMove, m_OnUpdate, m_OnJoin, m_OnLeave, m_OnWillBeDestroyed;
    BehaviourManager::Node m_Node{this};
    PPtr<Picture> m_Picture;
    PPtr<Transform> m_Target;
};

class SubListener : public Listener { // inherits handlers, overrides one
    ENGINE_CLASS(SubListener, Listener, 1003)
public:
    void PokedToo();
};

class Script : public Behaviour { // stands in for script components
    ENGINE_CLASS(Script, Behaviour, 114)
public:
    static void HandleMessage(Object* object, const MessageCall& call);
    static bool Hears(Object& object, const MessageDefinition& message);
    void AwakeAfterLoad(AwakeMode mode) override;
    int GetExecutionOrder() const override { return m_Order; }
    unsigned GetWantedMessagesMask() const override { return kWantsOnWillRenderObject; }
    int m_Order = 0;
    std::string m_Method = "OnPoke"; // the one message that it has a method for
};

class Rect : public Transform { // stands in for RectTransform
    ENGINE_CLASS(Rect, Transform, 224)
};

void Register();

/// Creates objects on demand, as if it loaded them from a file.
struct FakeFile final : ObjectLoader {
    FakeFile() { installed = this; }
    std::map<InstanceID, std::function<Object*(InstanceID)>> m_Stored;
    std::vector<InstanceID> m_Forgotten;
    template <class T> void Store(InstanceID id, const char* name) {
        m_Stored[id] = [=](InstanceID wanted) {
            Object* object = ClassRegistry::CreateObject(T::kClassID, wanted);
            object->SetName(name);
            return object;
        };
    }
    Object* Load(InstanceID id) override;
    bool CanLoad(InstanceID id) override { return m_Stored.count(id); }
    void Forget(InstanceID id) override;
    void Detach(InstanceID id) override;
    std::vector<StoredObject> ListObjects(const char* path) override;
    std::vector<StoredObject> m_List;
};

struct ObjectModelTest : testing::Test {
    ObjectModelTest();
    ~ObjectModelTest() override;
    std::unique_ptr<ObjectModel> m_Model;

    /// Creates a game object as a child of parent, if given; MakeListener also adds a Listener, and clears the log.
    static GameObject* Make(const char* name, GameObject* parent = nullptr);
    static Listener* MakeListener(const char* name, GameObject* parent = nullptr);
};
} // namespace World
