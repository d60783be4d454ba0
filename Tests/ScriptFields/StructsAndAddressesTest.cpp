// Private fields, serialization callbacks of structs, and the addresses of fields in type trees.
#include "Runtime/Transfer/Transfer.h"
#include "Runtime/Transfer/TypeTree.h"
#include "ScriptApi/Math/Color.h"
#include "Tests/ScriptFields/Support.h"

namespace {
class Safe : public ScriptBehaviour {
public:
    static void Describe(Description<Safe>& type) {
        type.Class<ScriptBehaviour>("Fields.Safe");
        type.Field("open", &Safe::m_Number);
        type.Field("secret", &Safe::m_Number, Private());
        type.Field("kept", &Safe::m_Number, Private(), SerializeField());
    }

private:
    int32_t m_Number = 0;
};
class GlassSafe : public Safe {
public:
    static void Describe(Description<GlassSafe>& type) {
        type.Class<Safe>("Fields.GlassSafe", SerializePrivateVariables());
        type.Field("seen", &GlassSafe::m_Number, Private());
        type.Field("passing", &GlassSafe::m_Number, Private(), NonSerialized());
    }

private:
    int32_t m_Number = 0;
};

struct Angle : ISerializationCallbackReceiver {
    static void Describe(Description<Angle>& type) {
        type.Struct("Fields.Angle", Serializable());
        type.Field("degrees", &Angle::degrees);
    }
    void OnBeforeSerialize() override { degrees = turns * 360; }
    void OnAfterDeserialize() override { turns = degrees / 360; }
    float turns = 0, degrees = 0;
};
class Wheel : public ScriptBehaviour {
public:
    static void Describe(Description<Wheel>& type) {
        type.Class<ScriptBehaviour>("Fields.Wheel");
        type.Field("lit", &Wheel::lit);
        type.Field("angle", &Wheel::angle);
        type.Field("stops", &Wheel::stops);
        type.Field("tint", &Wheel::tint);
        type.Field("pose", &Wheel::pose);
        type.Field("label", &Wheel::label);
        type.Field("axle", &Wheel::axle);
    }
    bool lit = false;
    Angle angle;
    List<Angle> stops;
    Color tint;
    Matrix4x4 pose;
    String label;
    Ref<Transform> axle;
};
} // namespace

TEST(ScriptFields, PrivateOnesAreStoredOnlyWhenAskedFor) {
    ScriptWorld world;
    EXPECT_EQ(StoredNames(TypeOf<Safe>()), "open kept");
    EXPECT_EQ(StoredNames(TypeOf<GlassSafe>()), "open kept seen");
}

TEST(ScriptFields, StructsGetSerializationCallbacks) {
    ScriptWorld world;
    Wheel wheel, copy;
    wheel.angle.turns = 0.5f;
    wheel.stops.resize(2);
    wheel.stops[1].turns = 2;
    Read(copy, Write(wheel));
    EXPECT_EQ(copy.angle.turns, 0.5f);
    EXPECT_EQ(copy.stops[1].turns, 2);
}

TEST(ScriptFields, TypeTreesHoldTheirAddresses) {
    ScriptWorld world;
    Wheel wheel;
    TypeTree tree;
    TypeTreeBuildTransfer transfer(tree, nullptr, 0);
    transfer.BeginField("Base", "Wheel", nullptr, kNoMetaFlags);
    BuildScriptInstanceTypeTree(transfer, &wheel, SerializationCommandCache(TypeOf<Wheel>()));
    transfer.EndField();
    const std::pair<const char*, void*> expected[] = {{"lit", &wheel.lit},
                                                      {"angle", &wheel.angle},
                                                      {"angle.degrees", &wheel.angle.degrees},
                                                      {"tint.b", &wheel.tint.b},
                                                      {"pose.e13", &wheel.pose.m13},
                                                      {"axle", &wheel.axle},
                                                      {"label", nullptr},
                                                      {"stops.Array.data.degrees", nullptr}};
    for (auto [path, address] : expected) EXPECT_EQ(tree.FindNodeByPath(path)->data, address) << path;
}
