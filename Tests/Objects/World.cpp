#include "Tests/Objects/World.h"
#include "Runtime/Core/MemoryCounters.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Transfer/Transfer.h"
#include <thread>

namespace World {
static std::vector<std::string> s_Log;
void Log(std::string line) { s_Log.push_back(std::move(line)); }
std::vector<std::string> TakeLog() { return std::exchange(s_Log, {}); }

template <class Kind> void Picture::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Next, "m_Next");
}
IMPLEMENT_TRANSFER(Picture)
Picture::~Picture() {
    if (m_OnDestructor) m_OnDestructor();
}
void Picture::AwakeAfterLoad(AwakeMode mode) { Log("awake " + std::to_string(mode) + " " + GetName()); }
void Picture::ReleaseMainThreadResources() {
    if (m_OnRelease) m_OnRelease();
}

template <class Kind> void Listener::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Picture, "m_Picture");
    transfer.Transfer(m_Target, "m_Target");
}
IMPLEMENT_TRANSFER(Listener)

static void LogAndDo(const Listener& listener, const std::string& what, const std::function<void()>& then) {
    Log(std::string(listener.GetName()) + " " + what);
    if (then) then();
}
void Listener::Poked() { LogAndDo(*this, "poked", m_OnPoke); }
void Listener::PictureChanged(Picture* picture) { LogAndDo(*this, picture->GetName(), {}); }
void Listener::TransformChanged(int changes) { LogAndDo(*this, "moved " + std::to_string(changes), m_OnMove); }
void Listener::Update() { LogAndDo(*this, "updated", m_OnUpdate); }
void Listener::WillBeDestroyed() {
    if (m_OnWillBeDestroyed) m_OnWillBeDestroyed();
}
void Listener::JoinManager() {
    GetBehaviourManager().InsertBehaviourNode(m_Node);
    LogAndDo(*this, IsActive() && IsActiveAndEnabled() ? "joins" : "joins too early", m_OnJoin);
}
void Listener::LeaveManager() {
    m_Node.Leave();
    LogAndDo(*this, IsActiveAndEnabled() ? "leaves too early" : "leaves", m_OnLeave);
}

template <class Kind> void SubListener::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(SubListener)
void SubListener::PokedToo() { Log(std::string(GetName()) + " poked too"); }

template <class Kind> void Script::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Script)
void Script::HandleMessage(Object* object, const MessageCall& call) {
    if (Hears(*object, call.message)) Log(std::string("script ") + call.message.name);
}
bool Script::Hears(Object& object, const MessageDefinition& message) {
    return static_cast<Script&>(object).m_Method == message.name;
}
void Script::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    Log("script awake " + std::string(GetName()));
}

template <class Kind> void Rect::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(Rect)

void Register() {
    ClassRegistry::AddClass<SubListener>(); // before its base: any order will do
    ClassRegistry::AddClass<Listener>();
    ClassRegistry::AddClass<Picture>();
    ClassRegistry::AddClass<Script>();
    ClassRegistry::AddClass<Rect>();
    AddClassMessageHandler<SubListener, &SubListener::PokedToo>(kOnPoke);
    AddClassMessageHandler<Listener, &Listener::Poked>(kOnPoke);
    AddClassMessageHandler<Listener, &Listener::PictureChanged>(kOnPictureChanged);
    AddClassMessageHandler<Listener, &Listener::TransformChanged>(kOnTransformChanged);
    MessageDispatchTables::AddForScripts(Script::kClassID, Script::HandleMessage, Script::Hears);
}

Object* FakeFile::Load(InstanceID id) {
    auto stored = m_Stored.find(id);
    if (stored == m_Stored.end()) return nullptr;
    Object* object = stored->second(id);
    object->MarkPersistent(true);
    ObjectAccess::Register({&object, 1});
    object->AwakeAfterLoad(kAwakeFromFile);
    return object;
}
/// The real loader may wait for a loading thread, which needs the map's lock. Deadlocks if the caller still holds it.
static void WaitForLoadingThread() {
    std::thread([] { InstanceIDMap::Lock lock; }).join();
}
void FakeFile::Forget(InstanceID id) {
    WaitForLoadingThread();
    m_Stored.erase(id);
    m_Forgotten.push_back(id);
}
void FakeFile::Detach(InstanceID id) {
    WaitForLoadingThread();
    m_Stored.erase(id);
}
std::vector<ObjectLoader::StoredObject> FakeFile::ListObjects(const char*) { return m_List; }

ObjectModelTest::ObjectModelTest() {
    InitializeMainThreadMemory();
    m_Model.reset(new ObjectModel({RegisterObjects, Register}));
    TakeLog();
}
ObjectModelTest::~ObjectModelTest() {
    m_Model.reset();
    ObjectLoader::installed = nullptr;
    for (MemLabel label : {MemLabel::BaseObject, MemLabel::Texture, MemLabel::Transform, MemLabel::Manager,
                           MemLabel::String, MemLabel::TempAlloc})
        EXPECT_EQ(CountBlocks(label), 0) << "left under label " << int(label);
    ShutdownMainThreadMemory();
}

GameObject* ObjectModelTest::Make(const char* name, GameObject* parent) {
    GameObject* made = GameObject::Create(name);
    if (parent) made->GetTransform()->SetParent(parent->GetTransform(), SetParentMode::KeepLocalPose);
    return made;
}
Listener* ObjectModelTest::MakeListener(const char* name, GameObject* parent) {
    Listener* listener = Make(name, parent)->AddComponent<Listener>();
    TakeLog();
    return listener;
}
} // namespace World
