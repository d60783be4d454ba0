// Scripts from files.
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Tests/Scripting/Recorder.h"
#include "Tests/Support/FilesInMemory.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>
#include <thread>

using Script::Ref;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class Palette : public UlmarEngine::ScriptableObject {
public:
    static void Describe(Script::Description<Palette>& type);
    Script::List<int32_t> colours;
    Ref<Palette> fallback;
    Ref<Recorder> wrong; ///< the test makes it refer to a Palette
};
void Palette::Describe(Script::Description<Palette>& type) {
    type.Class<ScriptableObject>("Palette");
    type.Field("colours", &Palette::colours);
    type.Field("fallback", &Palette::fallback);
    type.Field("wrong", &Palette::wrong);
}

class Plain : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Script::Description<Plain>& type) { type.Class<ScriptBehaviour>("Plain"); }
};
class Grown : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Script::Description<Grown>& type) {
        type.Class<ScriptBehaviour>("Grown");
        type.Field("number", &Grown::number);
    }
    int32_t number = 0;
};

/// Replaces the class's name everywhere in a serialized file. Both names must have the same length.
void RenameClass(SerializedBytes& bytes, std::string_view from, std::string_view to) {
    for (auto at = bytes.begin(); (at = std::search(at, bytes.end(), from.begin(), from.end())) != bytes.end();)
        at = std::copy(to.begin(), to.end(), at);
}

template <class T> Object* EngineHalf(const Ref<T>& script) { return Unwrap<Object>(script); }
Object* AssetOf(const Script::Type& type) { return FindScriptAssetOfClass(type); }
} // namespace

TEST(ScriptLoading, ALevelReadOnAnotherThread) {
    ScriptWorld world;
    auto parent = world.Add<Recorder>("Parent"), child = world.Add<Recorder>("Child");
    child->transform()->SetParent(parent->transform());
    parent->label = "p", child->label = "c", parent->number = 3;
    parent->other = child, child->other = parent; // they refer to each other
    std::vector<Object*> all{AssetOf(Script::TypeOf<Recorder>())};
    for (auto& each : {parent, child})
        for (Object* object : {EngineHalf(each->gameObject()), EngineHalf(each->transform()), EngineHalf(each)})
            all.push_back(object);
    SerializedBytes bytes = WriteSerializedFile(all);
    UlmarEngine::Object::DestroyImmediate(parent->gameObject());
    Recorder::Take();

    FilesInMemory files;
    files.Add("level0", bytes);
    LoadedObjectQueue queue;
    std::thread([&] { files.ReadLevel("level0", queue); }).join();
    EXPECT_EQ(Recorder::Take(), "");
    queue.RegisterAll();
    files.manager.AwakeQueuedObjects(queue);
    EXPECT_EQ(Recorder::Take(), "pAwake pOnEnable cAwake cOnEnable");
    auto loaded = UlmarEngine::GameObject::Find("Parent")->GetComponent<Recorder>();
    EXPECT_EQ(loaded->number, 3);
    EXPECT_EQ(loaded->other->label, "c");
    EXPECT_EQ(loaded->other->other, loaded);
    EXPECT_EQ(loaded->other->transform()->parent(), loaded->transform());
}

TEST(ScriptLoading, AConstructorThatMakesAnObjectIsReported) {
    struct Hasty : UlmarEngine::ScriptBehaviour {
        static void Describe(Script::Description<Hasty>& type) { type.Class<ScriptBehaviour>("Hasty"); }
        Ref<UlmarEngine::GameObject> made = Script::New<UlmarEngine::GameObject>("made");
    };
    ScriptWorld world;
    std::thread([] { delete Script::TypeOf<Hasty>().create(); }).join(); // as the loading thread does
    EXPECT_THAT(TakeReports(), Contains(HasSubstr("make it in Awake or Start")));
}

TEST(ScriptLoading, AssetsLoadWhenAScriptUsesThem) {
    ScriptWorld world;
    auto one = UlmarEngine::ScriptableObject::CreateInstance<Palette>(),
         two = UlmarEngine::ScriptableObject::CreateInstance<Palette>();
    one->colours = {1, 2, 3}, one->fallback = two, two->colours = {4};
    one->wrong = Ref<Recorder>(Script::AnyRef(two));
    Object* all[] = {EngineHalf(one), EngineHalf(two), AssetOf(Script::TypeOf<Palette>())};
    SerializedBytes bytes = WriteSerializedFile(all);

    FilesInMemory files;
    files.Add("test.assets", bytes);
    const InstanceID idOfOne = files.IDOf("test.assets", 1), idOfTwo = files.IDOf("test.assets", 2);
    auto stored = Ref<Palette>(Script::AnyRef(idOfOne, Script::TypeOf<Palette>()));
    EXPECT_EQ(InstanceIDMap::Find(idOfOne), nullptr);
    EXPECT_THAT(stored->colours, ElementsAre(1, 2, 3));
    EXPECT_EQ(InstanceIDMap::Find(idOfTwo), nullptr);
    EXPECT_EQ(stored->wrong, nullptr); // the asset is of another class
    EXPECT_THAT(stored->fallback->colours, ElementsAre(4));

    UnloadUnusedAssets(); // keeps what a script variable holds, and what that refers to
    world.RunFrame();
    EXPECT_THAT(stored->fallback->colours, ElementsAre(4));
    stored = nullptr;
    UnloadUnusedAssets();
    EXPECT_EQ(InstanceIDMap::Find(idOfTwo), nullptr);
}

TEST(ScriptLoading, AReferenceThatWasNeverUsedKeepsItsAsset) {
    ScriptWorld world;
    auto one = UlmarEngine::ScriptableObject::CreateInstance<Palette>();
    one->fallback = UlmarEngine::ScriptableObject::CreateInstance<Palette>();
    Object* all[] = {EngineHalf(one), EngineHalf(one->fallback), AssetOf(Script::TypeOf<Palette>())};
    FilesInMemory files;
    files.Add("test.assets", WriteSerializedFile(all));
    const InstanceID idOfOne = files.IDOf("test.assets", 1), idOfTwo = files.IDOf("test.assets", 2);

    Ref<Palette> copied = Wrap<Palette>(PPtrToObject(idOfOne))->fallback;
    const Object* two = PPtrToObject(idOfTwo); // loads it, as a level's list of assets would
    ASSERT_TRUE(copied.IsPending());
    UnloadUnusedAssets();
    world.RunFrame();
    EXPECT_EQ(InstanceIDMap::Find(idOfOne), nullptr);
    EXPECT_EQ(InstanceIDMap::Find(idOfTwo), two);

    copied = nullptr;
    PPtrToObject(idOfOne); // the field of an unused asset keeps nothing
    UnloadUnusedAssets();
    EXPECT_EQ(InstanceIDMap::Find(idOfTwo), nullptr);
}

TEST(ScriptLoading, AMissingFileOfScriptsIsNamed) {
    ScriptWorld world;
    auto palette = UlmarEngine::ScriptableObject::CreateInstance<Palette>();
    SerializedFileWriter writer;
    writer.Add("sharedassets0.assets", *AssetOf(Script::TypeOf<Palette>()));
    writer.Add("test.assets", *EngineHalf(palette));
    FilesInMemory files;
    files.Add("test.assets", writer.Write("test.assets"));
    PPtrToObject(files.IDOf("test.assets", 1));
    EXPECT_THAT(TakeReports(), Contains(AllOf(HasSubstr("different serialization layout"),
                                              HasSubstr("\nIts script is in the file 'sharedassets0.assets'"))));
}

TEST(ScriptLoading, AnUnregisteredClassIsNamed) {
    ScriptWorld world;
    auto script = world.Add<Recorder>("Old");
    auto* asset = static_cast<ScriptAsset*>(AssetOf(Script::TypeOf<Recorder>()));
    Object* all[] = {asset, EngineHalf(script->gameObject()), EngineHalf(script->transform()), EngineHalf(script)};
    SerializedBytes bytes = WriteSerializedFile(all);
    RenameClass(bytes, "Recorder", "Xecorder");

    FilesInMemory files;
    files.Add("level0", bytes);
    LoadedObjectQueue queue;
    files.ReadLevel("level0", queue);
    queue.RegisterAll();
    files.manager.AwakeQueuedObjects(queue);
    auto* gameObject = DynamicCast<GameObject>(queue.GetBucket(LoadedObjectQueue::kComponents)[0].object);
    ASSERT_TRUE(gameObject);
    EXPECT_EQ(gameObject->GetComponents().size(), 2u); // the component stays, without a script half
    EXPECT_EQ(GetManagedWrapperForObject(gameObject->GetComponents()[1].component), nullptr);
    Recorder::Take();
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "Start FixedUpdate Update LateUpdate"); // of the first script, which still exists
    EXPECT_THAT(TakeReports(),
                Contains(AllOf(HasSubstr("different serialization layout"), HasSubstr("Xecorder' is not registered"))));
}

TEST(ScriptLoading, AScriptThatIsNotAsItWasPackedIsNamed) {
    ScriptWorld world;
    Script::TypeOf<Grown>();
    auto script = world.Add<Plain>("Old");
    Object* all[] = {AssetOf(Script::TypeOf<Plain>()), EngineHalf(script), EngineHalf(script->gameObject()),
                     EngineHalf(script->transform())};
    const SerializedBytes bytes = WriteSerializedFile(all);
    FilesInMemory files;
    const auto load = [&](const char* className) {
        SerializedBytes renamed = bytes;
        RenameClass(renamed, "Plain", className);
        files.Add(className, renamed);
        PPtrToObject(files.IDOf(className, 2));
        return TakeReports();
    };
    EXPECT_THAT(load("Plain"), ElementsAre());
    EXPECT_THAT(load("Xlain"), ElementsAre(HasSubstr("'Xlain' is not registered")));
    EXPECT_THAT(load("Grown"), Contains(HasSubstr("If the stored fields of 'Grown' have changed")));
}
