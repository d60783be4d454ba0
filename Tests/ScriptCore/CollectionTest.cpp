/*
 * Exercises List, Dictionary and SharedList through small worked cases and through seeded random
 * runs. The random runs compare against std::sort and std::map as models, and their fixed seeds
 * make a failure repeatable. Most list cases build on the contents that the previous step left, so
 * inserting or dropping a step changes the later expectations. Key supplies objects that are equal
 * by value though they are separate instances.
 */
#include "ScriptCore/Dictionary.h"
#include "ScriptCore/Exception.h"
#include "ScriptCore/List.h"
#include "ScriptCore/SharedList.h"
#include "ScriptCore/Type.h"
#include <gmock/gmock.h>
#include <map>
#include <random>

using namespace Script;
using testing::ElementsAre;

namespace {
class Key : public ScriptObject {
public:
    explicit Key(int id) : id(id) {}
    bool Equals(const ScriptObject* other) const override {
        auto* key = dynamic_cast<const Key*>(other);
        return key && key->id == id;
    }
    // Equal keys must give equal hashes; both depend on id alone, so a fresh Key(5) finds the
    // entry added under another Key(5).
    int32_t GetHashCode() const override { return id; }
    int id;
};
} // namespace

TEST(List, ChecksIndicesAndComparesWithEquals) {
    List<int> list{1, 2};
    list.Add(3);
    list.RemoveAt(0);
    EXPECT_THAT(list, ElementsAre(2, 3));
    EXPECT_THROW(list[2] = 1, IndexOutOfRangeException);
    EXPECT_THROW(list[-1], IndexOutOfRangeException);
    // With two items the valid places are 0 to 2, where 2 appends; 3 would leave a gap.
    EXPECT_THROW(list.Insert(3, 1), IndexOutOfRangeException);
    list.Insert(2, 4);
    // The argument grows while it is being copied, so AddRange must stop after the three items
    // that were there at the start.
    list.AddRange(list);
    EXPECT_THAT(list, ElementsAre(2, 3, 4, 2, 3, 4));
    EXPECT_TRUE(list.Remove(3) && !list.Remove(9));
    // Remove(3) took just the first 3 and left 2, 4, 2, 3, 4; dropping both 2s gives 4, 3, 4.
    EXPECT_EQ(list.RemoveAll([](int x) { return x == 2; }), 2);
    EXPECT_THAT(list, ElementsAre(4, 3, 4));
    EXPECT_EQ(list.FindIndex([](int x) { return x < 4; }), 1);

    // NaN is unequal to itself under ==, so the search has to use a comparison in which it
    // matches.
    EXPECT_EQ((List<float>{1, NAN}.IndexOf(NAN)), 1);
    EXPECT_EQ((List<String>{"a", nullptr}.IndexOf(nullptr)), 1);
    EXPECT_TRUE((List<Ref<Key>>{nullptr, New<Key>(5)}.Contains(New<Key>(5))));
    EXPECT_FALSE((List<Ref<Key>>{New<Key>(5)}.Contains(nullptr)));
    List<bool> flags{true, false};
    bool& first = flags[0].value;
    first = false;
    EXPECT_EQ(flags.IndexOf(true), -1);
}

TEST(List, SortKeepsEqualItemsInOrderAndSurvivesAnyComparison) {
    List<std::pair<int, int>> pairs;
    std::mt19937 random(1);
    for (int i = 0; i < 1000; ++i) pairs.Add({int(random() % 10), i});
    // The second member is the insertion index, so sorting whole pairs gives the order that a
    // stable sort by the first member must produce.
    auto expected = pairs;
    std::sort(expected.begin(), expected.end());
    pairs.Sort([](auto& a, auto& b) { return a.first - b.first; });
    EXPECT_EQ(pairs, expected);

    // A contradictory comparison may leave any order, but sorting again must restore exactly the
    // same pairs: none lost, none doubled.
    pairs.Sort([&](auto&, auto&) { return int(random() % 3) - 1; });
    std::sort(pairs.begin(), pairs.end());
    EXPECT_EQ(pairs, expected);
    int calls = 0;
    // The 51st comparison throws, and the list must then still be in the order it had before the
    // call.
    EXPECT_ANY_THROW(pairs.Sort([&](auto&, auto&) -> int { return ++calls > 50 ? throw Exception() : 1; }));
    EXPECT_EQ(pairs, expected);
}

TEST(Dictionary, DestructorsMayUseTheDictionary) {
    static bool s_IsThere;
    struct Leaver : ScriptObject {
        explicit Leaver(Dictionary<int, Ref<Leaver>>& home) : home(home) {}
        // Runs inside Remove or Clear, so the entry must already be out of the table when its
        // value is released.
        ~Leaver() override { s_IsThere = home.ContainsKey(1); }
        Dictionary<int, Ref<Leaver>>& home;
    };
    Dictionary<int, Ref<Leaver>> home;
    for (auto leave : {+[](Dictionary<int, Ref<Leaver>>& of) { of.Remove(1); },
                       +[](Dictionary<int, Ref<Leaver>>& of) { of.Clear(); }}) {
        home.Set(1, New<Leaver>(home));
        s_IsThere = true;
        leave(home);
        EXPECT_FALSE(s_IsThere);
    }
}

TEST(Dictionary, KeepsTheOrderOfInsertion) {
    Dictionary<String, int> ages;
    ages.Add("Zoe", 30);
    ages.Set("Ada", 36);
    ages.Set("Zoe", 31);
    ages.Add("Bob", 5);
    EXPECT_THROW(ages.Add("Ada", 1), ArgumentException);
    EXPECT_THROW(ages["Eve"], KeyNotFoundException);
    EXPECT_THROW(ages.Find(nullptr), ArgumentNullException);
    EXPECT_EQ(ages["Zoe"], 31);
    EXPECT_EQ(ages.Find("Eve"), nullptr);
    std::string text;
    for (auto [name, age] : ages) {
        // The bindings refer to the stored entry: Bob adds 5 to the text and is 6 afterwards.
        // Removing the current entry must not end the loop or skip Bob.
        text += name.Utf8() + std::to_string(age++);
        if (name == "Ada") ages.Remove("Ada");
    }
    EXPECT_EQ(text, "Zoe31Ada36Bob5");
    EXPECT_EQ(ages["Bob"], 6);
    EXPECT_EQ(ages.Count(), 2);
    ages.Clear();
    EXPECT_FALSE(ages.ContainsKey("Zoe") || ages.begin() != ages.end());
}

TEST(Dictionary, AgreesWithAMapThroughManyChanges) {
    Dictionary<int, int> ours;
    std::map<int, int> theirs;
    std::mt19937 random(1);
    for (int i = 0; i < 20000; ++i) {
        // The low 16 bits of each key are zero, so a table that chose slots from those bits alone
        // would pile the keys into one.
        int key = int(random() % 500) << 16;
        if (random() % 3) {
            ours.Set(key, i);
            theirs[key] = i;
        } else {
            ASSERT_EQ(ours.Remove(key), theirs.erase(key) == 1);
        }
        ASSERT_EQ(ours.Count(), int(theirs.size()));
    }
    std::map<int, int> copy;
    for (auto [key, value] : ours) copy[key] = value;
    EXPECT_EQ(copy, theirs);
}

TEST(Dictionary, ObjectsAreKeysByTheirOwnEqualsAndOutliveTheirMemory) {
    Dictionary<Ref<Key>, int> byKey;
    byKey.Add(New<Key>(5), 1);
    EXPECT_EQ(byKey[New<Key>(5)], 1);
    EXPECT_FALSE(byKey.ContainsKey(New<Key>(6)));

    auto* engineObject = new Key(7);
    engineObject->Record().instanceID = 7;
    Ref<Key> reference = engineObject;
    byKey.Add(reference, 2);
    // The object goes while the dictionary still holds its key, so finding and removing the entry
    // can't depend on calling the object's own Equals or GetHashCode.
    delete engineObject;
    EXPECT_EQ(byKey[reference], 2);
    EXPECT_TRUE(byKey.Remove(reference));
    Dictionary<const Type*, int> byType;
    byType.Set(&TypeOf<int>(), 3);
    EXPECT_EQ(byType[&TypeOf<int>()], 3);
}

TEST(SharedList, IsOneListForAllItsOwners) {
    Script::Ref<Script::SharedList<int32_t>> one, other;
    EXPECT_THROW(one->items.Add(1), Script::NullReferenceException);
    other = one = Script::New<Script::SharedList<int32_t>>();
    one->items.Add(7);
    EXPECT_EQ(other->items[0], 7);
    EXPECT_EQ(Script::Value(other).GetType(), &Script::TypeOf<Script::SharedList<int32_t>>());
}
