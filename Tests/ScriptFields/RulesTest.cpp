// Which fields of a script class are stored.
#include "Tests/ScriptFields/Support.h"
#include <thread>

namespace {
enum class Wide : int64_t { Big };
enum Bits : uint32_t { Low = 1 };

struct Plain { // not Serializable
    static void Describe(Description<Plain>& type) { type.Struct("Rules.Plain"); }
};
struct Range {
    int32_t from = 0, to = 0;
    static void Describe(Description<Range>& type) {
        type.Struct("Rules.Range", Serializable());
        type.Field("from", &Range::from);
        type.Field("to", &Range::to);
    }
};
class Shape : public ScriptObject {
public:
    static void Describe(Description<Shape>& type) { type.Class<ScriptObject>("Rules.Shape", Serializable()); }
    virtual void Draw() = 0;
};
class NeedsArgument : public ScriptObject {
public:
    static void Describe(Description<NeedsArgument>& type) {
        type.Class<ScriptObject>("Rules.NeedsArgument", Serializable());
    }
    explicit NeedsArgument(int) {}
};
class Generic : public ScriptObject {
public:
    static void Describe(Description<Generic>& type) {
        type.Class<ScriptObject>("Rules.Generic`1[System.Int32]", Serializable());
    }
};

class Base : public ScriptBehaviour {
public:
    static void Describe(Description<Base>& type) {
        type.Class<ScriptBehaviour>("Rules.Base");
        type.Field("inBase", &Base::inBase);
    }
    int32_t inBase = 0;
};
class Everything : public Base {
public:
    enum Element { Fire, Water }; // List has a type of this name as well
    static void Describe(Description<Everything>& type) {
        type.Class<Base>("Rules.Everything");
        type.Field("number", &Everything::number);
        type.Field("hidden", &Everything::number, SerializeField());
        type.Field("passing", &Everything::number, NonSerialized());
        type.Field("do.ted", &Everything::number);
        type.Field("letter", &Everything::letter);
        type.Field("big", &Everything::big);
        type.Field("arrayOfBig", &Everything::arrayOfBig);
        type.Field("listOfBig", &Everything::listOfBig);
        type.Field("arrays", &Everything::arrays);
        type.Field("wide", &Everything::wide);
        type.Field("bits", &Everything::bits);
        type.Field("element", &Everything::element);
        type.Field("fixed", &Everything::fixed);
        type.Field("wides", &Everything::wides);
        type.Field("range", &Everything::range);
        type.Field("ranges", &Everything::ranges);
        type.Field("plain", &Everything::plain);
        type.Field("shape", &Everything::shape);
        type.Field("needsArgument", &Everything::needsArgument);
        type.Field("generic", &Everything::generic);
        type.Field("any", &Everything::any);
        type.Field("value", &Everything::value);
        type.Field("action", &Everything::action);
        type.Field("itself", &Everything::itself);
        type.Field("others", &Everything::others);
    }
    int32_t number = 0;
    char16_t letter = 0;
    int64_t big = 0;
    Array<int64_t> arrayOfBig;
    List<int64_t> listOfBig;
    Array<Array<int32_t>> arrays;
    Wide wide = Wide::Big;
    Bits bits = Low;
    Element element = Water;
    const Range fixed;
    List<Wide> wides;
    Range range;
    List<Range> ranges;
    Plain plain;
    Ref<Shape> shape;
    Ref<NeedsArgument> needsArgument;
    Ref<Generic> generic;
    Ref<ScriptObject> any;
    Value value;
    Delegate<void()> action;
    Ref<Everything> itself; // stored, since it refers to a component
    Array<Ref<Base>> others;
};

class Link : public ScriptObject {
public:
    static void Describe(Description<Link>& type) {
        type.Class<ScriptObject>("Rules.Link", Serializable());
        type.Field("number", &Link::number);
        type.Field("next", &Link::next);
        type.Field("left", &Link::left);
        type.Field("right", &Link::right);
    }
    int32_t number = 7;
    Ref<Link> next; // not stored, since such a chain may be endless
    List<Ref<Link>> left, right;
};
} // namespace

TEST(ScriptFieldRules, WhatIsStored) {
    ScriptWorld world;
    EXPECT_EQ(StoredNames(TypeOf<Everything>()), "inBase number hidden listOfBig element range ranges itself others");
    EXPECT_THAT(
        TakeReports(),
        ElementsAre(HasSubstr("Unsupported enum type '(anonymous namespace)::Wide' used for field 'wide' in class "
                              "'Everything'"),
                    HasSubstr("used for field 'bits' in class 'Everything'"),
                    HasSubstr("used for field 'wides' in class 'Everything'"),
                    HasSubstr("Class 'NeedsArgument' can't be stored in fields of others: it needs a constructor")));
}

TEST(ScriptFieldRules, NestingOfClassesIsLimited) {
    SerializationCommandCache commands(TypeOf<Link>());
    const SerializationCommandList* list = &commands.GetSerializationCommandList();
    for (int depth = 0; depth < 8; ++depth) {
        ASSERT_EQ(list->all.size(), 3u);
        EXPECT_EQ(list->all[1].fields, list->all[2].fields); // the commands of a class are made once
        list = list->all[1].fields;
    }
    EXPECT_EQ(list->all.size(), 1u); // only the number is stored at this depth
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Serialization depth limit exceeded at 'Rules::Link'. There may "
                                                     "be an object composition cycle")));

    Link link, copy;
    link.left = {New<Link>(), nullptr};
    link.left[0]->right = {New<Link>()};
    link.left[0]->right[0]->number = 3;
    Read(copy, Write(link));
    EXPECT_EQ(copy.left[0]->right[0]->number, 3);
    EXPECT_EQ(copy.left[1]->number, 7);
    TakeReports();
}

TEST(ScriptFieldRules, TwoThreadsShareTheCommandsOfAClass) {
    for (int round = 0; round < 50; ++round) {
        SerializationCommandCache commands(TypeOf<Range>());
        const SerializationCommandList *one = nullptr, *two = nullptr;
        std::thread other([&] { one = &commands.GetSerializationCommandList(); });
        two = &commands.GetSerializationCommandList();
        other.join();
        ASSERT_EQ(one, two);
        ASSERT_EQ(one->all.size(), 2u);
    }
}
