/*
 * Describes a small family of classes, a struct, an interface and an enum, then uses the resulting
 * type objects to look up names, test assignability, read attributes, access fields and call
 * methods. The Describe functions supply the names and members that the tests later search for.
 * Values carry arguments and results, so a lookup by name is followed by a check of whether each
 * value fits. Fields throw when a value doesn't fit, whereas method calls return false and leave
 * exceptions to the method itself.
 */
#include "ScriptCore/Type.h"
#include "ScriptCore/Coroutine.h"
#include "ScriptCore/Exception.h"
#include <gmock/gmock.h>

using namespace Script;

namespace {
// An attribute may be a bare marker, where being present is all it says, or carry data as Needs
// does.
struct Event {};
struct Needs {
    const Type* first;
};

enum class Mode { Once, Loop };
// An enum can't have member functions, so its description is a free function in the same
// namespace.
void Describe(EnumDescription<Mode>& type) { type.Enum("Game.Mode", {{"Once", Mode::Once}, {"Loop", Mode::Loop}}); }
enum class Small : uint8_t { A, B };

struct Point {
    float x = 0, y = 1;
    static void Describe(Description<Point>& type) {
        type.Struct("Game.Point", Serializable());
        type.Field("x", &Point::x);
        type.Field("y", &Point::y);
    }
};
struct Named { // too large to be stored inside a Value
    String name = "none";
    int64_t numbers[4] = {1, 2, 3, 4};
};

class IHandler {
public:
    virtual int Handle(int x) = 0;
    static void Describe(Description<IHandler>& type) { type.Struct("Game.IHandler"); }
};

// Base holds references to Door and Door derives from Base, so the two descriptions need each
// other and are defined below both classes.
class Door;
class Base : public ScriptObject {
public:
    static void Describe(Description<Base>& type);
    int32_t baseValue = 3;
    List<Ref<Door>> doors; // Door is described after Base
    int calls = 0;

private:
    // Private methods can be called by name because Describe is a member and may take their
    // addresses.
    void Hidden() { ++calls; }
    void Overloaded() { calls += 100; }
};

class Door : public Base, public IHandler {
public:
    static void Describe(Description<Door>& type);
    int32_t count = 7;
    uint8_t small = 9;
    Mode mode = Mode::Loop;
    String title = "Tür";
    Point at;
    Ref<Base> target;
    List<Ref<Door>> others;
    List<bool> flags{true, false, true};
    Value anything;
    float value() const { return m_Value; }
    void SetValue(float value) { m_Value = value; }
    int open() const { return 1; }
    int Handle(int x) override { return x + count; }

private:
    void Update() { ++calls; }
    void Hit(int32_t damage) { count -= damage; }
    void Hit(const String& by) { title = by; }
    float Mix(float a, int32_t b, const String& c) { return a + float(b) + float(c.Length()); }
    void Change(int32_t& number, String& text, Ref<Base>& object, Named& named) {
        number = 5;
        text = "changed";
        // Null becomes this door and anything else becomes null, so two calls in a row test
        // writing back both an object and a null.
        object = object == nullptr ? Ref<Base>(this) : nullptr;
        named.name = "new";
    }
    void Fail() { throw ArgumentException("from inside"); }
    // Here calls is not a counter but a way to show what arrived: 3 from a fresh object, -1 for
    // null.
    void Use(Ref<Base> base) { calls = base ? base->baseValue : -1; }
    void Take(const Value& any) { anything = any; }
    Coroutine Blink() { co_yield nullptr; }
    static int Twice(int x) { return 2 * x; }
    float m_Value = 2.5f;
    int32_t m_Secret = 42;
};

void Base::Describe(Description<Base>& type) {
    type.Class<ScriptObject>("Game.Base");
    // Tests refer to Base's members by position: baseValue must stay fields[0] and Overloaded
    // methods[1].
    type.Field("baseValue", &Base::baseValue);
    type.Field("doors", &Base::doors);
    type.Method("Hidden", &Base::Hidden);
    type.Method("Overloaded", &Base::Overloaded);
}
void Door::Describe(Description<Door>& type) {
    // The attribute needs the Type of Point, so TypeOf<Point> is evaluated while Door is still
    // being described.
    type.Class<Base>("Game.Door", Needs{&TypeOf<Point>()});
    // Interfaces are declared apart from the base class; IHandler counts as assignable from Door
    // through this line.
    type.Implements<IHandler>();
    type.Field("count", &Door::count);
    type.Field("small", &Door::small);
    type.Field("mode", &Door::mode);
    type.Field("title", &Door::title);
    type.Field("at", &Door::at);
    type.Field("target", &Door::target);
    type.Field("others", &Door::others);
    type.Field("flags", &Door::flags);
    type.Field("anything", &Door::anything);
    type.Field("m_Secret", &Door::m_Secret, SerializeField());
    // The field m_Value is not described, so by name it is reached only through this property.
    type.Property("value", &Door::value, &Door::SetValue);
    type.Property("open", &Door::open);
    type.Method("Update", &Door::Update, Event());
    // The signature in angle brackets picks one of the two overloads, since the bare name Hit
    // would be ambiguous to the compiler.
    type.Method<void(int32_t)>("Hit", &Door::Hit);
    type.Method<void(const String&)>("Hit", &Door::Hit);
    type.Method("Mix", &Door::Mix);
    type.Method("Change", &Door::Change);
    type.Method("Fail", &Door::Fail);
    type.Method("Use", &Door::Use);
    type.Method("Take", &Door::Take);
    type.Method("Blink", &Door::Blink);
    type.Method("Twice", &Door::Twice);
    // A described name need not be the C++ name. These two must stay last and in this order,
    // because a test finds the first of them as the second method from the end.
    type.Method("Overloaded", &Door::Update);
    type.Method<void(int32_t)>("Overloaded", &Door::Hit);
}

// Describes Door before the tests here run, so that its name can be found and is already taken
// when Twin asks for it.
const Type& s_Door = TypeOf<Door>();
} // namespace

TEST(Type, NamesAsSavedFilesHashThem) {
    // A Ref shares the name of the class it points to, and generic names hold the number of
    // arguments after a backtick. The entry for long long matters where int64_t is a different C++
    // type of the same size.
    const std::pair<const Type&, const char*> cases[] = {
        {TypeOf<bool>(), "System.Boolean"},
        {TypeOf<char16_t>(), "System.Char"},
        {TypeOf<int8_t>(), "System.SByte"},
        {TypeOf<uint8_t>(), "System.Byte"},
        {TypeOf<uint16_t>(), "System.UInt16"},
        {TypeOf<long long>(), "System.Int64"},
        {TypeOf<float>(), "System.Single"},
        {TypeOf<String>(), "System.String"},
        {TypeOf<ScriptObject>(), "System.Object"},
        {TypeOf<const Type*>(), "System.Type"},
        {TypeOf<Mode>(), "Game.Mode"},
        {TypeOf<Ref<Door>>(), "Game.Door"},
        {TypeOf<Array<Point>>(), "Game.Point[]"},
        {TypeOf<List<Ref<Door>>>(), "System.Collections.Generic.List`1[Game.Door]"},
        {TypeOf<Array<bool>>(), "System.Boolean[]"},
    };
    for (auto& [type, name] : cases) EXPECT_EQ(type.name, name);
    EXPECT_EQ(Type::Find("Game.Door"), &s_Door);
    // Only the part before the first comma counts; the assembly and its version are ignored.
    EXPECT_EQ(Type::Find("Game.Door, Scripts, Version=0.0.0.0"), &s_Door);
    EXPECT_EQ(Type::Find("Game.Window"), nullptr);
    EXPECT_EQ(s_Door.Namespace(), "Game");
    EXPECT_EQ(s_Door.ShortName(), "Door");
    EXPECT_EQ((TypeOf<Array<Point>>().ShortName()), "Point[]");
    // The full name ends in [Game.Point], so the dot inside the brackets must not be taken for the
    // end of the namespace.
    EXPECT_EQ((TypeOf<List<Point>>().Namespace()), "System.Collections.Generic");
    EXPECT_EQ(TypeOf<Mode>().EnumName(1), "Loop");
    EXPECT_EQ(TypeOf<Mode>().EnumName(7), "7");
}

TEST(Type, AssignableFromDerivedClassesAndImplementations) {
    EXPECT_TRUE(TypeOf<Base>().IsAssignableFrom(s_Door));
    EXPECT_TRUE(TypeOf<IHandler>().IsAssignableFrom(s_Door));
    EXPECT_TRUE(TypeOf<Ref<Base>>().IsAssignableFrom(TypeOf<Ref<Door>>()));
    EXPECT_TRUE(TypeOf<Value>().IsAssignableFrom(TypeOf<int>()));
    EXPECT_FALSE(s_Door.IsAssignableFrom(TypeOf<Base>()));
    EXPECT_FALSE(TypeOf<Point>().IsAssignableFrom(s_Door));
    EXPECT_FALSE(TypeOf<int64_t>().IsAssignableFrom(TypeOf<int>()));
    // Takes is wider than IsAssignableFrom: it also accepts number conversions that lose nothing,
    // and an enum as its number, but not a number as an enum.
    EXPECT_TRUE(TypeOf<int64_t>().Takes(TypeOf<int>()));
    EXPECT_FALSE(TypeOf<int>().Takes(TypeOf<float>()));
    EXPECT_FALSE(TypeOf<uint32_t>().Takes(TypeOf<int>()));
    EXPECT_TRUE(TypeOf<char16_t>().Takes(TypeOf<uint16_t>()));
    EXPECT_TRUE(TypeOf<int>().Takes(TypeOf<Mode>()));
    EXPECT_FALSE(TypeOf<Mode>().Takes(TypeOf<int>()));
}

TEST(Type, Attributes) {
    EXPECT_EQ(s_Door.Attribute<Needs>()->first, &TypeOf<Point>());
    EXPECT_EQ(s_Door.Attribute<Event>(), nullptr);
    EXPECT_NE(s_Door.FindMethod("Update")->Attribute<Event>(), nullptr);
    EXPECT_NE(s_Door.FindField("m_Secret")->Attribute<SerializeField>(), nullptr);
}

TEST(Type, FieldsAreReadAndWrittenByName) {
    auto door = New<Door>();
    // Reads and writes go through the raw object pointer, and the field found by name knows where
    // in the object to look.
    auto get = [&](const char* name) { return s_Door.FindField(name)->Get(&*door); };
    auto set = [&](const char* name, Value value) { s_Door.FindField(name)->Set(&*door, std::move(value)); };
    EXPECT_EQ(get("m_Secret").Get<int32_t>(), 42);
    EXPECT_EQ(get("title").Get<String>(), "Tür");
    EXPECT_EQ(get("at").Get<Point>().y, 1);
    EXPECT_EQ(get("target"), nullptr);
    EXPECT_EQ(get("flags").Get<List<bool>>().Count(), 3);
    set("m_Secret", int16_t(43));
    set("target", door);
    set("mode", Mode::Once);
    set("title", nullptr);
    set("anything", 1.5f);
    // The int16_t was widened to the type of the field, so reading it back as int32_t succeeds.
    EXPECT_EQ(get("m_Secret").Get<int32_t>(), 43);
    // The field is declared as Ref<Base>, but the value reports the class of the object itself.
    // The door refers to itself until the last step clears the field.
    EXPECT_EQ(get("target").GetType(), &s_Door);
    EXPECT_EQ(door->mode, Mode::Once);
    EXPECT_EQ(door->title, nullptr);
    EXPECT_EQ(door->anything.Get<float>(), 1.5f);
    // No narrowing here: a float is refused for an int32_t field even when it is a whole number.
    EXPECT_THROW(set("m_Secret", 1.0f), InvalidCastException);
    EXPECT_THROW(set("target", "text"), InvalidCastException);
    EXPECT_EQ(s_Door.FindField("baseValue")->offset, TypeOf<Base>().fields[0].offset);
    set("target", nullptr);
}

TEST(Type, CallsByName) {
    auto door = New<Door>();
    auto call = [&](const char* name, std::vector<Value> arguments, Value* result = nullptr) {
        return s_Door.FindMethod(name)->Invoke(&*door, arguments, result);
    };
    Value result;
    // The integer 2 is widened to float and "four" counts by its length: 2 + 3 + 4 = 9.
    EXPECT_TRUE(call("Mix", {2, 3, "four"}, &result));
    EXPECT_EQ(result.Get<float>(), 9);
    EXPECT_FALSE(call("Mix", {"x", 3, "four"}));
    EXPECT_FALSE(call("Mix", {}));
    EXPECT_TRUE(call("Hidden", {}));
    EXPECT_EQ(door->calls, 1);
    EXPECT_TRUE(call("Use", {door}));
    EXPECT_EQ(door->calls, 3);
    EXPECT_TRUE(call("Use", {nullptr}));
    EXPECT_EQ(door->calls, -1);
    // A plain ScriptObject is not a Base, so the method isn't entered and the call returns false.
    EXPECT_FALSE(call("Use", {New<ScriptObject>()}));
    // A parameter of type Value takes the argument unconverted, so the enum keeps its type.
    EXPECT_TRUE(call("Take", {Mode::Loop}));
    EXPECT_EQ(door->anything.Get<Mode>(), Mode::Loop);
    EXPECT_TRUE(call("Blink", {}, &result));
    // The call only hands back the coroutine; MoveNext runs it to its first yield and returns
    // true.
    EXPECT_TRUE(result.Get<Coroutine>().MoveNext());

    EXPECT_THROW(call("Fail", {}), ArgumentException); // thrown by the method; a mismatch would return false
    // An instance method needs an object, while the static Twice below is called with null in its
    // place.
    EXPECT_THROW(s_Door.FindMethod("Update")->Invoke(nullptr, {}), NullReferenceException);
    Value six = 6;
    EXPECT_TRUE(s_Door.FindMethod("Twice")->Invoke(nullptr, {&six, 1}, &result));
    EXPECT_EQ(result.Get<int>(), 12);

    Value three = 3;
    EXPECT_TRUE(s_Door.FindProperty("value")->set.Invoke(&*door, {&three, 1}));
    EXPECT_EQ(door->value(), 3);
    EXPECT_TRUE(s_Door.FindProperty("value")->CanWrite());
    EXPECT_FALSE(s_Door.FindProperty("open")->CanWrite());
}

TEST(Type, ArgumentsByReferenceAreWrittenBack) {
    auto door = New<Door>();
    Value arguments[] = {1, nullptr, nullptr, Named()};
    // Named is too large to be stored inside the Value, so this copy would reveal storage shared
    // with the argument that the call writes to.
    Value before = arguments[3];
    ASSERT_TRUE(s_Door.FindMethod("Change")->Invoke(&*door, arguments));
    EXPECT_EQ(arguments[0].Get<int32_t>(), 5);
    EXPECT_EQ(arguments[1].Get<String>(), "changed");
    EXPECT_EQ(arguments[2].Get<AnyRef>(), door);
    EXPECT_EQ(arguments[3].Get<Named>().name, "new");
    EXPECT_EQ(before.Get<Named>().name, "none"); // the copy doesn't change
    // The arguments now hold the results of the first call, so the object passed in is the door
    // and comes back as null.
    ASSERT_TRUE(s_Door.FindMethod("Change")->Invoke(&*door, arguments));
    EXPECT_EQ(arguments[2], nullptr);
}

TEST(Type, OverloadsAreToldApart) {
    const Type *integer = &TypeOf<int>(), *text = &TypeOf<String>(), *byte = &TypeOf<uint8_t>(),
               *real = &TypeOf<float>();
    // The type of the first parameter tells which overload was found; null means that none was.
    auto parameter = [](const Method* method) { return method ? method->parameters[0].type : nullptr; };
    EXPECT_EQ(parameter(s_Door.FindMethod("Hit", {&integer, 1})), integer);
    // A byte fits the integer overload by widening, whereas a float fits neither overload.
    EXPECT_EQ(parameter(s_Door.FindMethod("Hit", {&byte, 1})), integer);
    EXPECT_EQ(parameter(s_Door.FindMethod("Hit", {&text, 1})), text);
    EXPECT_EQ(parameter(s_Door.FindMethod("Hit", {&real, 1})), nullptr);
    EXPECT_EQ(s_Door.FindMethod("Hit", {}), nullptr);
    EXPECT_EQ(s_Door.FindMethod("Twice", {&integer, 1}), nullptr); // static methods are not found

    // Base has a matching method as well, but the one described by Door wins.
    EXPECT_EQ(s_Door.FindMethod("Overloaded", {}), &s_Door.methods[s_Door.methods.size() - 2]);
    EXPECT_EQ(s_Door.FindOnlyMethod("Overloaded"), &TypeOf<Base>().methods[1]); // since Door has two
    EXPECT_EQ(s_Door.FindOnlyMethod("Hit"), nullptr);

    class Ambiguous : public ScriptObject {
    public:
        static void Describe(Description<Ambiguous>& type) {
            type.Class<ScriptObject>("Game.Ambiguous");
            type.Method<void(Ref<Base>)>("Open", &Ambiguous::Open);
            type.Method<void(Ref<IHandler>)>("Open", &Ambiguous::Open);
        }
        void Open(Ref<Base>) {}
        void Open(Ref<IHandler>) {}
    };
    const Type* door = &s_Door;
    bool isAmbiguous = false;
    // A Door is both a Base and an IHandler and neither overload is the better match, so none is
    // returned and the flag is set.
    EXPECT_EQ(TypeOf<Ambiguous>().FindMethod("Open", {&door, 1}, &isAmbiguous), nullptr);
    EXPECT_TRUE(isAmbiguous);
    EXPECT_EQ(TypeOf<Ambiguous>().FindMethod("Open", {&text, 1}, &isAmbiguous), nullptr);
    // The flag still held true from the call before, so a search without a match has to reset it.
    EXPECT_FALSE(isAmbiguous);
}

TEST(Type, MakesPlainObjects) {
    auto made = New(s_Door);
    // The default of 7 shows that the object was constructed, not just allocated.
    EXPECT_EQ(made.As<Door>()->count, 7);
    // An abstract class can't be created, which gives null and not an exception.
    EXPECT_EQ(New(TypeOf<IHandler>()), nullptr);
}

TEST(Type, TwoOfOneNameAreRefused) {
    struct Twin {
        static void Describe(Description<Twin>& type) { type.Struct("Game.Door"); }
    };
    EXPECT_THROW(TypeOf<Twin>(), Exception);
}
