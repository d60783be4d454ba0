// Nested script objects, and the order of their serialization callbacks.
#include "Tests/ScriptFields/Support.h"

namespace {
std::string s_Log;
std::string TakeLog() { return std::exchange(s_Log, {}); }

/// Keeps a number as text, as if it could be stored in no other way.
class Part : public ScriptObject, public ISerializationCallbackReceiver {
public:
    static void Describe(Description<Part>& type) {
        type.Class<ScriptObject>("Nested.Part", Serializable());
        type.Field("name", &Part::name);
        type.Field("stored", &Part::m_Stored, SerializeField());
    }
    explicit Part(const char* partName = "new") : name(partName) { s_Log += "+"; }
    void OnBeforeSerialize() override {
        s_Log += name.Utf8() + "< ";
        if (name == "bad") throw InvalidOperationException("I can't");
        m_Stored = ToString(number);
    }
    void OnAfterDeserialize() override {
        s_Log += ">" + name.Utf8() + " ";
        number = Parse(m_Stored);
    }
    String name;
    int32_t number = 5;

private:
    static int32_t Parse(const String& text) {
        int32_t parsed = 0;
        TryParse(text, parsed);
        return parsed;
    }
    using ScriptObject::ToString;
    static String ToString(int32_t value) { return Script::ToString(value); }
    String m_Stored;
};

struct Slot {
    bool isOpen = false;
    Ref<Part> part;
    int32_t passing = 1;
    static void Describe(Description<Slot>& type) {
        type.Struct("Nested.Slot", Serializable());
        type.Field("isOpen", &Slot::isOpen);
        type.Field("part", &Slot::part);
    }
};

class Machine : public Part {
public:
    static void Describe(Description<Machine>& type) {
        type.Class<Part>("Nested.Machine", Serializable());
        type.Field("slot", &Machine::slot);
        type.Field("parts", &Machine::parts);
        type.Field("slots", &Machine::slots);
        type.Field("inside", &Machine::inside);
    }
    Machine() : Part("machine") {}
    Slot slot;
    List<Ref<Part>> parts;
    Array<Slot> slots;
    Part inside{"inside"};
};

class Stubborn : public ScriptObject {
public:
    static void Describe(Description<Stubborn>& type) {
        type.Class<ScriptObject>("Nested.Stubborn", Serializable());
        type.Field("text", &Stubborn::text);
        type.Field("numbers", &Stubborn::numbers);
        type.Field("slots", &Stubborn::slots);
        type.Field("flag", &Stubborn::flag);
    }
    Stubborn() {
        if (refuses) throw InvalidOperationException("not now");
    }
    static inline bool refuses = false;
    String text = "text";
    Array<int32_t> numbers = {1, 2, 3};
    List<Slot> slots = {{}, {}};
    bool flag = true;
};
class HasStubborn : public ScriptObject {
public:
    static void Describe(Description<HasStubborn>& type) {
        type.Class<ScriptObject>("Nested.HasStubborn");
        type.Field("stubborn", &HasStubborn::stubborn);
        type.Field("end", &HasStubborn::end);
    }
    Ref<Stubborn> stubborn;
    int32_t end = 0;
};

class Empty : public ScriptObject {
public:
    static void Describe(Description<Empty>& type) { type.Class<ScriptObject>("Nested.Empty", Serializable()); }
};
class HasEmpty : public ScriptObject {
public:
    static void Describe(Description<HasEmpty>& type) {
        type.Class<ScriptObject>("Nested.HasEmpty");
        type.Field("one", &HasEmpty::one);
        type.Field("all", &HasEmpty::all);
    }
    Ref<Empty> one;
    Array<Ref<Empty>> all;
};
} // namespace

TEST(NestedScriptFields, TheOuterObjectsCallbacksComeFirstAndLast) {
    Machine machine, copy;
    machine.slot.part = New<Part>("s");
    machine.slot.part->number = 42;
    machine.parts = {New<Part>("a"), nullptr};
    machine.slots.resize(1);
    machine.slots[0].part = New<Part>("b");
    TakeLog();

    const SerializedBytes bytes = Write(machine);
    EXPECT_EQ(TakeLog(), "machine< s< a< +new< b< inside< ");
    EXPECT_NE(machine.parts[1], nullptr); // writing a null creates the object that is stored for it

    copy.slots.resize(1);
    copy.slots[0].passing = 2;
    Ref<Part> old = New<Part>("old");
    copy.parts = {old};
    TakeLog();
    Read(copy, bytes);
    EXPECT_EQ(TakeLog(), "+>s +>a +>new +>b >inside >machine ");
    EXPECT_EQ(copy.slot.part->number, 42);
    EXPECT_EQ(copy.parts.Count(), 2);
    EXPECT_EQ(old->name, "old");         // the list has another length, so all elements are new
    EXPECT_EQ(copy.slots[0].passing, 2); // the array has the same length, so its elements are kept
    Ref<Part> kept = copy.parts[0];
    Read(copy, bytes);
    EXPECT_EQ(copy.parts[0], kept);
    TakeLog();
}

TEST(NestedScriptFields, TypeTree) {
    EXPECT_EQ(DescribeFields(TypeOf<Machine>()), R"(name string
 Array Array 4001
  size int 4
  data char 1
stored string
 Array Array 4001
  size int 4
  data char 1
slot Slot
 isOpen UInt8 1 4100
 part Part
  name string
   Array Array 4001
    size int 4
    data char 1
  stored string
   Array Array 4001
    size int 4
    data char 1
parts Part
 Array Array
  size int 4
  data Generic Script
   name string
    Array Array 4001
     size int 4
     data char 1
   stored string
    Array Array 4001
     size int 4
     data char 1
slots Slot
 Array Array
  size int 4
  data Generic Script
   isOpen UInt8 1 4100
   part Part
    name string
     Array Array 4001
      size int 4
      data char 1
    stored string
     Array Array 4001
      size int 4
      data char 1
inside Part
 name string
  Array Array 4001
   size int 4
   data char 1
 stored string
  Array Array 4001
   size int 4
   data char 1
)");
    EXPECT_EQ(TakeLog(), "");
}

TEST(NestedScriptFields, ExceptionsDontStopATransfer) {
    ScriptWorld world;
    Machine machine;
    machine.name = "bad";
    Write(machine);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("InvalidOperationException: I can't")));

    HasStubborn has, copy;
    has.end = 9;
    const SerializedBytes bytes = Write(has);
    Stubborn::refuses = true;
    Read(copy, bytes); // the bytes of the missing object are skipped
    EXPECT_EQ(copy.stubborn, nullptr);
    EXPECT_EQ(copy.end, 9);
    const SerializedBytes withoutObject = Write(copy);
    Stubborn::refuses = false;
    Read(has, withoutObject);
    EXPECT_EQ(has.end, 9);
    EXPECT_EQ(has.stubborn->text, "");
    EXPECT_EQ(TakeReports().size(), 2u);
    TakeLog();
}

TEST(NestedScriptFields, ObjectsThatStoreNothing) {
    HasEmpty has, copy;
    has.all.resize(3);
    const SerializedBytes bytes = Write(has);
    EXPECT_EQ(Hex(bytes), "03000000");
    Read(copy, bytes);
    EXPECT_NE(copy.one, nullptr);
    EXPECT_NE(copy.all[2], nullptr);
    Read(copy, std::vector<uint8_t>{0xff, 0xff, 0xff, 0x7f});
    EXPECT_EQ(copy.all.Count(), 0);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("The list 'all' has too many elements: 2147483647.")));
}
