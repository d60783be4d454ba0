// Fields of script classes that stand for values of the engine, such as curves, and references to its objects.
#include "Runtime/IMGUI/GUIStyle.h"
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Math/Gradient.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Serialize/Script/EngineValue.h"
#include "Runtime/Serialize/Stream/CopySerializedObject.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include "Runtime/Transfer/PointerRemapTransfer.h"
#include "Tests/ScriptFields/Support.h"

namespace {
/// A script class that wraps an engine value.
template <class V> class Around : public ScriptObject {
public:
    static void Describe(Description<Around>& type) {
        type.template Class<ScriptObject>(V::kTypeName);
        type.Field("m_Ptr", &Around::m_Ptr);
        type.Method("InternalOnAfterDeserialize", &Around::InternalOnAfterDeserialize);
    }
    ~Around() override { delete Get(); }
    V* Get() const { return static_cast<V*>(m_Ptr); }
    int heard = 0;

private:
    void InternalOnAfterDeserialize() { ++heard; }
    void* m_Ptr = new V;
};
using Curve = Around<AnimationCurve>;
using Style = Around<GUIStyle>;

class Look : public ScriptObject {
public:
    static void Describe(Description<Look>& type) {
        type.Class<ScriptObject>("Engine.Look", Serializable());
        type.Field("number", &Look::number);
        type.Field("curve", &Look::curve);
        type.Field("curves", &Look::curves);
        type.Field("gradient", &Look::gradient);
        type.Field("offset", &Look::offset);
        type.Field("style", &Look::style);
        type.Field("styles", &Look::styles);
        type.Field("ownCurve", &Look::ownCurve);
    }
    int32_t number = 0;
    Ref<Curve> curve;
    Array<Ref<Curve>> curves;
    Ref<Around<Gradient>> gradient;
    Ref<Around<RectOffset>> offset;
    Ref<Style> style;
    Array<Ref<Style>> styles;
    Curve ownCurve;
};

class Holder : public ScriptBehaviour {
public:
    static void Describe(Description<Holder>& type) {
        type.Class<ScriptBehaviour>("Engine.Holder");
        type.Field("number", &Holder::number);
        type.Field("target", &Holder::target);
        type.Field("targets", &Holder::targets);
        type.Field("look", &Holder::look);
        type.Field("noted", &Holder::noted);
    }
    /// Holds no references, but its callbacks are called when references are remapped.
    class Note : public ScriptObject, public ISerializationCallbackReceiver {
    public:
        static void Describe(Description<Note>& type) { type.Class<ScriptObject>("Engine.Note", Serializable()); }
        void OnBeforeSerialize() override { ++before; }
        void OnAfterDeserialize() override { ++after; }
        int before = 0, after = 0;
    };
    int32_t number = 0;
    Ref<Component> target;
    List<Ref<GameObject>> targets;
    Ref<Look> look;
    Ref<Note> noted;
};

class Other : public ScriptBehaviour {
public:
    static void Describe(Description<Other>& type) {
        type.Class<ScriptBehaviour>("Engine.Other");
        type.Field("number", &Other::number);
    }
    int32_t number = 0;
};

void RegisterValues() {
    RegisterEngineValue("AnimationCurve", kEngineValue<AnimationCurve>);
    RegisterEngineValue("GradientNEW", kEngineValue<Gradient>);
    RegisterEngineValue("RectOffset", kEngineValue<RectOffset>);
    RegisterEngineValue("GUIStyle", kEngineValue<GUIStyle, EngineValue::kHoldsReferences>);
}

struct Functor final : GenerateIDFunctor {
    std::map<InstanceID, InstanceID> table;
    std::string heard;
    InstanceID GenerateInstanceID(InstanceID id, uint32_t metaFlags) override {
        EXPECT_EQ(metaFlags, 0x800u);
        heard += std::to_string(id) + " ";
        auto found = table.find(id);
        return found == table.end() ? id : found->second;
    }
};
std::string Remap(ScriptObject& object, const Type& type, std::map<InstanceID, InstanceID> table, bool storeResults) {
    Functor functor;
    functor.table = std::move(table);
    PointerRemapTransfer transfer(functor, storeResults);
    RemapScriptInstanceReferences(transfer, object, SerializationCommandCache(type));
    return functor.heard;
}
template <class T> Ref<T> ByID(InstanceID id) { return Ref<T>(AnyRef(id, TypeOf<T>())); }
} // namespace

TEST(ScriptFieldObjects, ValuesOfTheEngine) {
    RegisterValues();
    Look look, copy;
    look.curve = New<Curve>();
    look.curve->Get()->AddKey({1, 2, 3, 4});
    look.curves = {nullptr, look.curve};
    look.gradient = New<Around<Gradient>>();
    look.gradient->Get()->keys[1] = {1, 2, 3, 4};
    look.offset = New<Around<RectOffset>>();
    *look.offset->Get() = {1, 2, 3, 4};
    look.style = New<Style>();
    look.style->Get()->m_Name = "button";
    look.style->Get()->m_OnFocused.m_Background.SetInstanceID(12);
    look.styles = {look.style};
    look.ownCurve.Get()->AddKey({5, 6, 7, 8});

    Read(copy, Write(look));
    EXPECT_EQ(copy.curve->Get()->GetKeys(), look.curve->Get()->GetKeys());
    EXPECT_EQ(copy.curves[0]->Get()->GetKeys().size(), 0u);
    EXPECT_EQ(copy.curves[1]->Get()->GetKeys().size(), 1u);
    EXPECT_EQ(copy.ownCurve.Get()->GetKeys(), look.ownCurve.Get()->GetKeys());
    EXPECT_EQ(*copy.gradient->Get(), *look.gradient->Get());
    EXPECT_EQ(*copy.offset->Get(), *look.offset->Get());
    EXPECT_EQ(copy.style->Get()->m_Name, "button");
    EXPECT_EQ(copy.style->Get()->m_OnFocused.m_Background.GetInstanceID(), 12);
    EXPECT_EQ(copy.style->heard + copy.styles[0]->heard, 2);
    EXPECT_EQ(look.style->heard, 0);

    Look empty, read;
    const SerializedBytes bytes = Write(empty);
    EXPECT_EQ(empty.curve, nullptr);
    EXPECT_EQ(empty.style, nullptr);
    Read(read, bytes);
    EXPECT_TRUE(read.style->Get()->m_RichText);
    EXPECT_EQ(*read.gradient->Get(), Gradient());
}

TEST(ScriptFieldObjects, TypeTree) {
    RegisterValues();
    const std::string tree = DescribeFields(TypeOf<Look>());
    EXPECT_THAT(tree, HasSubstr("\ncurve AnimationCurve v2\n m_Curve vector 1\n"));
    EXPECT_THAT(tree, HasSubstr("\ncurves vector\n Array Array\n  size int 4\n  data AnimationCurve v2\n"));
    EXPECT_THAT(tree, HasSubstr("\ngradient GradientNEW 66\n key0 ColorRGBA 4 1 v2\n"));
    EXPECT_THAT(tree,
                HasSubstr("\noffset RectOffset 16\n m_Left int 4\n m_Right int 4\n m_Top int 4\n m_Bottom int 4\n"));
    EXPECT_THAT(tree, HasSubstr("\nstyle GUIStyle\n m_Name string 4000\n"));
    EXPECT_THAT(tree, HasSubstr(R"(
 m_OnFocused GUIStyleState 24
  m_Background PPtr<Texture2D> 8
   m_FileID int 4 1
   m_PathID int 4 1
  m_TextColor ColorRGBA 16 200000
   r float 4 1
   g float 4 1
   b float 4 1
   a float 4 1
 m_Border RectOffset 16
)"));
    EXPECT_THAT(tree, HasSubstr(R"(
 m_Font PPtr<Font> 8
  m_FileID int 4 1
  m_PathID int 4 1
 m_FontSize int 4
 m_FontStyle int 4
 m_Alignment int 4
 m_WordWrap bool 1
 m_RichText bool 1 4000
 m_TextClipping int 4
 m_ImagePosition int 4
 m_ContentOffset Vector2f 8 200000
  x float 4
  y float 4
 m_FixedWidth float 4
 m_FixedHeight float 4
 m_StretchWidth bool 1
 m_StretchHeight bool 1 4000
)"));
}

TEST(ScriptFieldObjects, RemappingReferences) {
    ScriptWorld world; // registers the engine's classes
    RegisterValues();
    EXPECT_THAT(DescribeFields(TypeOf<Holder>()), HasSubstr("\ntarget PPtr<$Component> 8\n m_FileID int 4 1\n"));
    EXPECT_THAT(DescribeFields(TypeOf<Holder>()), HasSubstr("\n  data PPtr<$GameObject> 8\n   m_FileID int 4 1\n"));

    Holder holder;
    holder.target = ByID<Component>(10);
    holder.targets = {ByID<GameObject>(20), nullptr, ByID<GameObject>(30)};
    const std::string style = "0 0 0 0 0 0 0 0 0 ";
    EXPECT_EQ(Remap(holder, TypeOf<Holder>(), {{10, 11}, {20, 21}}, false), "10 20 0 30 " + style);
    EXPECT_EQ(holder.target.GetStoredID(), 10);
    EXPECT_EQ(holder.noted->before, 1);
    EXPECT_EQ(holder.noted->after, 0);
    EXPECT_EQ(holder.look->curve, nullptr);
    EXPECT_EQ(holder.look->style->heard, 1);

    holder.look->style->Get()->m_Hover.m_Background.SetInstanceID(40);
    holder.look->style->Get()->m_Font.SetInstanceID(50);
    EXPECT_EQ(Remap(holder, TypeOf<Holder>(), {{10, 11}, {20, 21}, {40, 41}, {50, 0}}, true),
              "10 20 0 30 0 40 0 0 0 0 0 0 50 ");
    EXPECT_EQ(holder.target.GetStoredID(), 11);
    EXPECT_EQ(holder.targets[0].GetStoredID(), 21);
    EXPECT_EQ(holder.targets[2].GetStoredID(), 30);
    EXPECT_EQ(holder.look->style->Get()->m_Hover.m_Background.GetInstanceID(), 41);
    EXPECT_EQ(holder.look->style->Get()->m_Font.GetInstanceID(), 0);
    EXPECT_EQ(holder.noted->after, 1);
}

TEST(ScriptFieldObjects, DestroyedOnesAndClones) {
    ScriptWorld world;
    RegisterValues();
    Ref<Holder> holder = world.Add<Holder>("Original");
    Ref<GameObject> gone = New<GameObject>("Gone"), stays = New<GameObject>("Stays");
    holder->target = holder;
    holder->targets = {holder->gameObject(), gone, stays};
    UlmarEngine::Object::DestroyImmediate(gone);
    Ref<Holder> clone = UlmarEngine::Object::Instantiate(holder);
    EXPECT_EQ(clone->target, clone);
    EXPECT_EQ(clone->targets[0], clone->gameObject());
    EXPECT_EQ(clone->targets[1].GetStoredID(), 0); // a reference to a destroyed object is copied as null
    EXPECT_EQ(clone->targets[2], stays);
}

TEST(ScriptFieldObjects, ScriptsOfAnotherLayoutAreNotCopied) {
    ScriptWorld world;
    RegisterValues();
    Ref<Holder> from = world.Add<Holder>(), to = world.Add<Holder>();
    Ref<Other> other = world.Add<Other>();
    from->number = other->number = 5;
    CopySerializedObject(*Unwrap<::Object>(from), *Unwrap<::Object>(to));
    EXPECT_EQ(to->number, 5);
    from->number = 6;
    CopySerializedObject(*Unwrap<::Object>(from), *Unwrap<::Object>(other));
    EXPECT_EQ(other->number, 5);
    EXPECT_THAT(TakeReports(), ElementsAre("Source and Destination Types do not match"));

    TypeTree tree;
    GenerateTypeTreeOfObject(*Unwrap<::Object>(other), tree);
    EXPECT_EQ(tree.type, "ScriptBehaviour");
    EXPECT_EQ(tree.FindNodeByPath("m_Script")->type, "PPtr<ScriptAsset>");
    EXPECT_EQ(tree.children.back()->name, "number");
    EXPECT_EQ(tree.children.back()->metaFlags, 0x800u);
}

TEST(ScriptFieldObjects, DamagedBytes) {
    ScriptWorld world;
    RegisterValues();
    Holder holder;
    holder.look = New<Look>();
    holder.look->curve = New<Curve>();
    holder.look->curve->Get()->AddKey({1, 2, 3, 4});
    holder.look->styles = {nullptr, nullptr};
    holder.targets.resize(5);
    const SerializedBytes bytes = Write(holder);
    for (size_t size = 0; size < bytes.size(); ++size) {
        Holder copy;
        Read(copy, std::span(bytes).first(size));
        ASSERT_EQ(TakeReports().size(), 1u) << size;
    }
    for (size_t i = 0; i < bytes.size(); ++i) {
        SerializedBytes damaged = bytes;
        damaged[i] ^= 0xff;
        Holder copy;
        Read(copy, damaged);
        ASSERT_LE(TakeReports().size(), 1u) << i;
    }
}
