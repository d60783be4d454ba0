/*
 * Pins down the stored form of values, lists and classes, and the type trees that describe it.
 * Part and Thing have one Transfer method each, which the writer, the reader and the tree builder
 * all run, so the order of its calls is the order of the stored fields. Store and Restore take a
 * value to bytes and back for the first tests. Others damage the bytes, read into containers that
 * are too small or already filled, and keep blobs elsewhere. The rest check trees made from Thing
 * or by hand, their comparison, and the register of former field names.
 */
#include "Runtime/Transfer/FormerFieldNames.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Runtime/Transfer/Transfer.h"
#include "Tests/Transfer/Support.h"
#include <array>
#include <map>
#include <set>

namespace {
enum class Mode : int16_t { Off, On };

struct Part {
    static constexpr const char* kTypeName = "Part";
    std::string name;
    uint8_t mode = 0;
    template <class Kind> void Transfer(Kind& t) {
        t.SetVersion(2);
        t.Transfer(name, "name");
        t.Transfer(mode, "mode");
        // Fills up to a multiple of 4, so the next part's name starts aligned. The part "wheel"
        // takes 4 + 5 + 3 bytes for its name and 1 + 3 for mode, 16 in all.
        t.Align();
    }
    bool operator==(const Part&) const = default;
};

/// Has a field of every kind that can be stored.
struct Thing {
    static constexpr const char* kTypeName = "Thing";
    bool isOn = false;
    Mode mode = Mode::Off;
    std::vector<Part> parts;
    std::vector<std::string> names;
    std::map<std::string, double> values;
    std::set<int> set;
    std::vector<std::pair<uint16_t, float>> pairs; // stored as a map, but in its own order
    std::array<uint16_t, 3> fixed = {};
    int plain[2] = {};
    float times[2] = {}; // stored before fixed
    int size = 0;        // stored as a float
    SerializedBytes blob;
    uint64_t large = 0;
    int readCount = 0;

    // Reordering these calls changes the format, whatever the order of the members is. An Align
    // has to stay directly behind its field, as it marks that field in the type tree.
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(isOn, "m_IsOn");
        t.Align();
        // The name is a temporary that ends with the call, so a tree that is searched later has to
        // keep its own copy.
        for (int i = 0; i < 2; ++i) t.Transfer(times[i], ("time " + std::to_string(i)).c_str());
        t.Transfer(mode, "m_Mode");
        t.Align();
        t.Transfer(parts, "m_Parts", 1);
        t.Transfer(names, "m_Names");
        t.Transfer(values, "m_Values");
        t.Transfer(set, "m_Set");
        // The type name makes the list look like a map in the tree. A real map would sort 2 before
        // 9 and lose the order.
        t.Transfer(pairs, "m_Pairs", 0, "map");
        t.Transfer(fixed, "m_Fixed");
        // A count of 4 bytes and three numbers of 2 make 10, so two bytes of padding follow.
        t.Align();
        t.Transfer(plain, "m_Plain");
        // The getter supplies what is written and the setter takes what was read, so the stored
        // type may differ from the member's. Here 12 goes out as 12.0 and comes back as 12.
        t.TransferProperty(
            "m_Size", [&] { return float(size); }, [&](float stored) { size = int(stored); }, 0x10);
        // Holds a place in the format: an empty list is written, and whatever is read there is
        // dropped.
        t.TransferProperty(
            "m_Unused", [] { return std::vector<Part>(); }, [](auto&&) {});
        t.TransferTypelessBlob(blob, "m_Blob");
        t.Transfer(large, "m_Large");
        // Shows that a read runs this method once and a write doesn't count as a read.
        if (t.IsReading()) ++readCount;
    }
};

Thing MakeThing() {
    Thing thing;
    thing.isOn = true;
    thing.mode = Mode::On;
    // The empty name covers a string that has a count but no characters.
    thing.parts = {{"wheel", 1}, {"", 2}};
    thing.names = {"a", "four", "fives"};
    thing.values = {{"x", 1.5}, {"y", -1}};
    thing.set = {3, -1};
    thing.pairs = {{9, 1.f}, {2, 2.f}};
    thing.fixed = {4, 5, 6};
    thing.plain[1] = 8;
    thing.times[0] = 0.5f;
    thing.size = 12;
    thing.blob = {1, 2, 3, 4, 5};
    thing.large = uint64_t(1) << 40;
    return thing;
}

// Gives one line per node below the given one, parents before children: path, type, size and flags
// in hex. The paths have the same dotted form that FindNodeByPath takes.
std::vector<std::string> Describe(const TypeTree& node, const std::string& path = "") {
    std::vector<std::string> lines;
    for (auto& child : node.children) {
        std::string name = path + std::string(child->name);
        char line[200];
        // Cuts a longer line off at the buffer's end instead of writing past it.
        snprintf(line, sizeof line, "%s %s %d %x", name.c_str(), child->type.c_str(), child->byteSize,
                 child->metaFlags);
        lines.push_back(line);
        for (std::string& inner : Describe(*child, name + ".")) lines.push_back(std::move(inner));
    }
    return lines;
}
} // namespace

TEST(StoredForms, BytesAreThoseOfTheFormat) {
    EXPECT_THAT(Store(true), ElementsAre(1));
    EXPECT_THAT(Store(int16_t(-2)), ElementsAre(0xfe, 0xff));
    EXPECT_THAT(Store(std::string("fives")), ElementsAre(5, 0, 0, 0, 'f', 'i', 'v', 'e', 's', 0, 0, 0));
    // The padding after the first string counts too: 4 for the list and twice 12 for the strings
    // make 28.
    EXPECT_EQ(Store(std::vector<std::string>{"fives", "fives"}).size(), 4u + (4 + 5 + 3) * 2);
    EXPECT_THAT(Store(std::vector<uint8_t>{7}), ElementsAre(1, 0, 0, 0, 7, 0, 0, 0));
    EXPECT_THAT(Store(std::vector<uint16_t>{7}), ElementsAre(1, 0, 0, 0, 7, 0)); // not padded: the class calls Align
    // Key and value follow each other without padding, unlike in a pair in memory.
    EXPECT_THAT(Store(std::map<uint8_t, uint16_t>{{1, 2}}), ElementsAre(1, 0, 0, 0, 1, 2, 0));
    // A fixed array stores its count as well, which is why arrays of another length can read it.
    EXPECT_THAT(Store(std::array<uint8_t, 2>{5, 6}), ElementsAre(2, 0, 0, 0, 5, 6, 0, 0));
}

TEST(StoredForms, WhatIsWrittenIsReadWhereverBlocksEnd) {
    Thing thing = MakeThing();
    const SerializedBytes bytes = Store(thing);
    // 60 isn't a power of two, and the last size holds everything in one block.
    for (size_t blockSize : {4, 8, 60, 256, 1 << 20}) {
        Thing read = Restore<Thing>(bytes, blockSize);
        EXPECT_EQ(read.isOn, true);
        EXPECT_EQ(read.mode, Mode::On);
        EXPECT_EQ(read.parts, thing.parts);
        EXPECT_EQ(read.names, thing.names);
        EXPECT_EQ(read.values, thing.values);
        EXPECT_EQ(read.set, thing.set);
        EXPECT_EQ(read.pairs, thing.pairs);
        EXPECT_EQ(read.fixed, thing.fixed);
        EXPECT_EQ(read.plain[1], 8);
        EXPECT_EQ(read.times[0], 0.5f);
        EXPECT_EQ(read.size, 12);
        EXPECT_EQ(read.blob, thing.blob);
        EXPECT_EQ(read.large, thing.large);
        EXPECT_EQ(read.readCount, 1);
    }
    EXPECT_EQ(thing.readCount, 0);
}

TEST(StoredForms, FixedListsTakeWhatTheyHaveRoomFor) {
    SerializedBytes bytes = Store(std::vector<int>{1, 2, 3, 4, 5});
    EXPECT_THAT((Restore<std::array<int, 3>>(bytes)), ElementsAre(1, 2, 3)); // skips the rest
    // The element without stored data keeps its initial 0.
    EXPECT_THAT((Restore<std::array<int, 6>>(bytes)), ElementsAre(1, 2, 3, 4, 5, 0));
    bytes = Store(std::vector<std::string>{"a", "b", "c"});
    // Strings differ in length, so the third can't be skipped by a multiplication: its own count
    // has to be read.
    EXPECT_THAT((Restore<std::array<std::string, 2>>(bytes)), ElementsAre("a", "b"));
}

TEST(StoredForms, LargeArraysAreReadInParts) {
    // The odd count means that parts of an even number of elements don't come out evenly, so a
    // shorter last part is needed.
    std::vector<uint32_t> numbers(1'000'003);
    // The factor is odd, so no value repeats within 32 bits, and a part put in the wrong place is
    // noticed.
    for (size_t i = 0; i < numbers.size(); ++i) numbers[i] = uint32_t(i * 2654435761u);
    const SerializedBytes bytes = Store(numbers);
    EXPECT_EQ(Restore<std::vector<uint32_t>>(bytes), numbers);
    // One array has to grow a lot, one by ten elements, and one has to lose its last ten. The old
    // ones must not survive anywhere.
    for (size_t before : {size_t(10), numbers.size() - 10, numbers.size() + 10}) { // into an array that isn't empty
        std::vector<uint32_t> read(before, 1);
        MemoryCacheReader cache(bytes);
        StreamReadTransfer(cache, 0, bytes.size()).Transfer(read, "");
        EXPECT_EQ(read, numbers);
    }
}

TEST(StoredForms, BlobsMayBeKeptElsewhere) {
    SerializedBytes bytes = {3, 0, 0, 0, 7, 8, 9, 0, 1};
    MemoryCacheReader cache(bytes);
    for (bool skip : {false, true}) {
        StreamReadTransfer transfer(cache, 0, bytes.size());
        uint32_t size = 0;
        uint8_t here[3] = {}, after = 0;
        transfer.TransferTypelessBlobSize(size, "image data");
        ASSERT_EQ(size, 3u);
        // Null passes over the bytes. In both cases the padding byte is skipped too, so the value
        // 1 behind it is found.
        transfer.TransferTypelessBlobBytes(size, skip ? nullptr : here);
        transfer.Transfer(after, "after");
        EXPECT_EQ(here[2], skip ? 0 : 9);
        EXPECT_EQ(after, 1);
    }
}

TEST(StoredForms, AnyDamageEndsInZerosAndOneReport) {
    const SerializedBytes bytes = Store(MakeThing());
    for (size_t i = 0; i < bytes.size(); ++i)
        for (int value : {0x7f, 0xff, 0x80}) {
            SerializedBytes damaged = bytes;
            damaged[i] = uint8_t(value);
            // For odd i the data ends just before the changed byte, so these rounds test a cut.
            // For even i the length stays and one byte is wrong.
            if (i % 2) damaged.resize(i);
            MemoryCacheReader cache(damaged, 16);
            StreamReadTransfer transfer(cache, 0, damaged.size());
            Thing thing;
            transfer.Transfer(thing, "");
            // The count of names is 3 and lies on a multiple of 4. With 0x7f in its third byte it
            // claims 8323075 strings, and reserving that many at once would break this limit.
            EXPECT_LE(thing.names.capacity() * sizeof(std::string), 16 * bytes.size()); // false counts take no memory
            // Not all damage can be noticed: a changed digit of a float is still a float. A report
            // is expected only when the read left its range.
            EXPECT_EQ(TakeReports().size(), transfer.IsOutOfBounds() ? 1u : 0u);
        }
}

TEST(StoredForms, TypeTreesSayWhatLiesWhere) {
    Thing thing = MakeThing();
    TypeTree tree;
    TypeTreeBuildTransfer(tree, &thing, sizeof thing).Transfer(thing, "Base");
    // Align marks the field before it with 4000, and the nodes around that one get 8000. The flag
    // 1 given for m_Parts passes down to its children. A size of -1 means that it depends on the
    // data, while a pair of 2 and 4 bytes has 6, without the padding it has in memory.
    EXPECT_THAT(Describe(tree), testing::IsSupersetOf({
                                    "m_IsOn bool 1 4000",
                                    "time 1 float 4 0",
                                    "m_Mode SInt16 2 4000",
                                    "m_Parts vector -1 8001",
                                    "m_Parts.Array Array -1 8001",
                                    "m_Parts.Array.size int 4 1",
                                    "m_Parts.Array.data Part -1 8001",
                                    "m_Parts.Array.data.name string -1 8001",
                                    "m_Parts.Array.data.name.Array Array -1 4001",
                                    "m_Parts.Array.data.name.Array.data char 1 1",
                                    "m_Parts.Array.data.mode UInt8 1 4001",
                                    "m_Names.Array.data string -1 8000",
                                    "m_Values map -1 8000",
                                    "m_Values.Array.data pair -1 8000",
                                    "m_Values.Array.data.second double 8 0",
                                    "m_Set set -1 0",
                                    "m_Pairs map -1 0",
                                    "m_Pairs.Array.data pair 6 0",
                                    "m_Fixed staticvector -1 4000",
                                    "m_Fixed.Array.data UInt16 2 0",
                                    "m_Plain staticvector -1 0",
                                    "m_Size float 4 10",
                                    "m_Blob TypelessData -1 4000",
                                    "m_Blob.data UInt8 1 0",
                                    "m_Large UInt64 8 0",
                                }));
    EXPECT_EQ(tree.type, "Thing");
    EXPECT_EQ(tree.name, "Base");
    EXPECT_EQ(tree.byteSize, -1);
    EXPECT_EQ(tree.FindNodeByPath("m_Parts.Array.data")->version, 2);
    EXPECT_TRUE(tree.FindNodeByPath("m_Blob")->isArray);
    EXPECT_EQ(tree.FindNodeByPath("time 1")->data, &thing.times[1]);
    EXPECT_EQ(tree.FindNodeByPath("time 1")->byteOffset,
              reinterpret_cast<char*>(&thing.times[1]) - reinterpret_cast<char*>(&thing));
    // These values don't lie within the object itself: they are results of getters or elements of
    // a list. No address is kept for them, and -1 stands for the missing offset.
    for (const char* gone : {"m_Size", "m_Parts.Array.data.mode", "m_Parts.Array.data", "m_Unused"}) {
        EXPECT_EQ(tree.FindNodeByPath(gone)->data, nullptr) << gone;
        EXPECT_EQ(tree.FindNodeByPath(gone)->byteOffset, -1) << gone;
    }
    // In turn: no name, a name missing after the dot, a level left out, the root's own name, and a
    // child of a plain value.
    for (const char* unknown : {"", "m_Parts.", "m_Parts.size", "Base", "m_Parts.Array.data.mode.x"})
        EXPECT_EQ(tree.FindNodeByPath(unknown), nullptr) << unknown;
    // Nodes are numbered parents first, with the root as 0. Before the size come m_IsOn, two
    // times, m_Mode, m_Parts and its Array, which makes it 7.
    EXPECT_EQ(tree.FindNodeByPath("m_IsOn")->index, 1);
    EXPECT_EQ(tree.FindNodeByPath("m_Parts.Array.size")->index, 7);
}

TEST(StoredForms, TypeTreesOfUnknownTypesAreBuiltByHand) {
    TypeTree tree;
    int count = 0;
    TypeTreeBuildTransfer build(tree, nullptr, 0);
    build.BeginField("Base", "ScriptBehaviour", nullptr, 0);
    build.Align(); // no effect without a field
    build.AddLeaf("a", "int", nullptr, 0x800, 4);
    build.BeginField("b", "UInt8", nullptr, 0x900);
    // BeginField doesn't know the size, so it must be set before EndField, while b is still the
    // current node.
    build.GetCurrentNode().byteSize = 1;
    build.EndField();
    build.AddLeaf("c", "bool", nullptr, 0, 1);
    build.Align();
    // The sum of 4, 1 and 1. The Align after c marks the field but adds no padding to the size.
    EXPECT_EQ(build.GetCurrentNode().byteSize, 6);
    build.BeginField("d", "vector", nullptr, 0x800);
    // Also adds the child for the element count, whose address is &count. From here on the calls
    // must close Array, d and Base in this order.
    build.BeginArrayField("Array", "Array", &count, 0);
    build.AddLeaf("data", "UInt8", nullptr, 0, 1);
    build.EndVariableSizeField();
    build.EndField();
    build.EndField();
    // The 800 of d reaches Array, size and data, though they were given 0. The size of -1 also
    // carries over from Array to d.
    EXPECT_THAT(Describe(tree),
                ElementsAre("a int 4 800", "b UInt8 1 900", "c bool 1 4000", "d vector -1 800", "d.Array Array -1 800",
                            "d.Array.size int 4 800", "d.Array.data UInt8 1 800"));
    EXPECT_EQ(tree.FindNodeByPath("d.Array.size")->data, &count);
    // The aligned field c is marked at the root too.
    EXPECT_EQ(tree.metaFlags, kHasAlignedChild);
}

TEST(StoredForms, TypeTreesAreEqualWhenOneReadsWhatTheOtherWrote) {
    Thing thing;
    TypeTree tree;
    TypeTreeBuildTransfer(tree, &thing, sizeof thing).Transfer(thing, "Base");
    TypeTree copy = tree;
    // The copied nodes must point to parents within the copy, not to those of the first tree.
    EXPECT_EQ(copy.FindNodeByPath("m_Parts.Array")->father, copy.FindNodeByPath("m_Parts"));
    EXPECT_EQ(copy.FindNodeByPath("m_IsOn")->data, &thing.isOn);
    TypeTree* part = copy.FindNodeByPath("m_Parts.Array.data.mode");
    // None of these changes where bytes lie, so they don't count in the comparison.
    part->index = 99, part->isArray = true, part->metaFlags ^= 0x40;
    EXPECT_TRUE(TypeTree::IsEqual(tree, copy));
    // Alignment does count, as it decides whether padding follows the field.
    part->metaFlags ^= kIsAligned;
    EXPECT_FALSE(TypeTree::IsEqual(tree, copy));
    copy = tree;
    EXPECT_TRUE(TypeTree::IsEqual(tree, copy));
    copy.FindNodeByPath("m_Large")->name = "m_Small";
    EXPECT_FALSE(TypeTree::IsEqual(tree, copy));
    copy = tree;
    copy.children.pop_back();
    EXPECT_FALSE(TypeTree::IsEqual(tree, copy));
    copy.FindNodeByPath("m_IsOn")->data = nullptr; // addresses aren't copied
    // Assignment leaves the address null, whereas the copy constructed above took over that of
    // isOn.
    copy = tree;
    EXPECT_TRUE(TypeTree::IsEqual(tree, copy));
    EXPECT_EQ(copy.FindNodeByPath("m_IsOn")->data, nullptr);
}

TEST(StoredForms, FormerNamesAreNoted) {
    // Registering the same name twice must leave one entry.
    for (int i = 0; i < 2; ++i) RegisterFormerFieldName("Camera", "is ortho graphic", "orthographic");
    RegisterFormerFieldName("Camera", "flat", "orthographic");
    // "flat" comes first although it was registered last, so the order isn't that of the calls.
    EXPECT_THAT(GetFormerFieldNames("Camera", "orthographic"), ElementsAre("flat", "is ortho graphic"));
    EXPECT_TRUE(GetFormerFieldNames("Light", "orthographic").empty());
}
