/*
 * Checks how structures with OffsetPtr fields are stored, both as a stream and as a packed blob
 * that can be used in place. Fill builds a Clip in an Arena, a transfer stores it, and
 * ExpectFilled checks what comes out. In the stream, targets are read into memory from the
 * transfer's allocator. In the blob, pointers are offsets from their own position, so the bytes
 * can be moved, and equal targets may be stored once. The later tests build small cases where such
 * sharing would give wrong data.
 */
#include "Runtime/Transfer/PackedBlobTransfer.h"
#include "Tests/Transfer/Support.h"

namespace {
// Hands out memory from a fixed buffer by moving used forward and never takes any back. The buffer
// is aligned to 16, so larger alignments can't be promised. Setting used to the buffer's size
// makes further requests fail, which a test uses to act out a lack of memory.
struct Arena final : kinetra::memory::Allocator {
    void* Allocate(size_t size, size_t alignment) override {
        // Adds the whole alignment before rounding, so the padding is covered too. Near the end
        // this may refuse a request that would just fit.
        if (used + size + alignment > sizeof memory) return nullptr;
        // Works for powers of two: with alignment 8, a used of 5 becomes 8.
        used = (used + alignment - 1) & ~(alignment - 1);
        return &memory[std::exchange(used, used + size)];
    }
    void Deallocate(void*) override {}
    alignas(16) uint8_t memory[4096];
    size_t used = 0;
};

struct Key {
    static constexpr const char* kTypeName = "Key";
    float time = -1;
    uint8_t mode = 9; // stored before time, unlike in memory
    uint32_t count = 0;
    OffsetPtr<float> values;
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(mode, "mode");
        // mode takes one byte, so time would otherwise start at an odd place in the stream. A key
        // is stored as 12 bytes plus 4 for each value.
        t.Align();
        t.Transfer(time, "time");
        // Ties the count to the pointer, so that one call stores or sets both.
        t.Transfer(CountedArray(count, values), "values");
    }
};
struct Limits {
    static constexpr const char* kTypeName = "Limits";
    int lowest = -5, highest = 5;
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(lowest, "lowest");
        t.Transfer(highest, "highest");
    }
};
struct Clip {
    static constexpr const char* kTypeName = "Clip";
    uint32_t keyCount = 0;
    OffsetPtr<Key> keys;
    OffsetPtr<Limits> limits, spare;
    uint16_t table[3] = {1, 2, 3};
    uint32_t last = 0;
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(CountedArray(keyCount, keys), "keys");
        t.Transfer(limits, "limits");
        t.Transfer(table, "table");
        t.Align();
        // Skipped only when a transfer writes without an allocator, because writing may have to
        // create the missing target.
        if (t.allocator || !t.IsWriting()) t.Transfer(spare, "spare");
        t.Transfer(last, "last");
    }
};

struct Root {
    static constexpr const char* kTypeName = "Root";
    int id = 0x01020304;
    OffsetPtr<Limits> none, limits;
    int later[4] = {1, 2, 3, 4};
    void Transfer(PackedBlobTransfer& t) {
        t.Transfer(id, "id");
        t.Transfer(none, "none");
        t.Transfer(limits, "limits");
        t.Transfer(later, "later");
    }
};

void Fill(Clip& clip, Arena& arena) {
    // The count is set in the same call and must match the number of elements created, since the
    // transfer relies on it.
    clip.keys.Create(&arena, clip.keyCount = 3);
    for (uint32_t i = 0; i < 3; ++i) {
        Key& key = clip.keys.Get()[i];
        key.time = float(i);
        key.mode = uint8_t(i);
        // The first key keeps a null pointer and a count of 0, to cover empty arrays.
        if (!i) continue;
        key.values.Create(&arena, key.count = 4); // equal values for the second and third key
        for (int n = 0; n < 4; ++n) key.values.Get()[n] = float(n + 1);
    }
    clip.limits.Create(&arena)->lowest = -7;
    clip.last = 42;
}

void ExpectFilled(const Clip& clip) {
    // Leaves the function on a wrong count, before the keys are followed.
    ASSERT_EQ(clip.keyCount, 3u);
    EXPECT_EQ(clip.keys.Get()[2].time, 2);
    EXPECT_EQ(clip.keys.Get()[2].mode, 2);
    EXPECT_FALSE(clip.keys.Get()[0].values);
    for (int i : {1, 2}) EXPECT_THAT(std::span(clip.keys.Get()[i].values.Get(), 4), ElementsAre(1, 2, 3, 4));
    EXPECT_EQ(clip.limits->lowest, -7);
    EXPECT_EQ(clip.table[2], 3);
    EXPECT_EQ(clip.last, 42u);
}
} // namespace

TEST(PackedBlob, TargetsOfOffsetPtrsAreReadIntoMemoryOfTheAllocator) {
    Arena arena, other;
    Clip clip, copy;
    Fill(clip, arena);
    SerializedBytes bytes;
    MemoryCacheWriter writer(bytes);
    StreamWriteTransfer write(writer);
    write.allocator = &arena;
    write.Transfer(clip, "");
    write.FinishWriting();
    EXPECT_EQ(clip.spare->highest, 5); // writing creates missing targets
    // Reads with a second arena, so the copy's targets come from other memory than those of the
    // original.
    MemoryCacheReader reader(bytes);
    StreamReadTransfer read(reader, 0, bytes.size());
    read.allocator = &other;
    read.Transfer(copy, "");
    EXPECT_EQ(read.FinishReading(), bytes.size());
    ExpectFilled(copy);

    Clip without;
    other.used = sizeof other.memory; // without memory the pointers stay null, but later fields are read
    StreamReadTransfer full(reader, 0, bytes.size());
    full.allocator = &other;
    full.Transfer(without, "");
    EXPECT_FALSE(without.keys || without.limits);
    // The count is cleared with the pointer, so nobody walks over elements that aren't there. The
    // stored elements must still be passed over for last to be found.
    EXPECT_EQ(without.keyCount, 0u);
    EXPECT_EQ(without.last, 42u);

    TypeTree tree;
    // The pointers of without are null, yet the tree shows the fields of their targets, and
    // building it creates no target in the object.
    TypeTreeBuildTransfer(tree, &without, sizeof without).Transfer(without, "Base");
    EXPECT_EQ(tree.FindNodeByPath("limits")->type, "OffsetPtr");
    EXPECT_EQ(tree.FindNodeByPath("limits.data.lowest")->type, "int");
    EXPECT_EQ(tree.FindNodeByPath("keys.Array.data.values")->type, "vector");
    EXPECT_FALSE(without.limits);
}

namespace {
/// Two arrays that share a count, with one of another count between them.
struct Skeleton {
    static constexpr const char* kTypeName = "Skeleton";
    uint32_t count = 0, otherCount = 0;
    OffsetPtr<Key> nodes;
    OffsetPtr<float> others;
    OffsetPtr<uint32_t> ids;
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(CountedArray(count, nodes), "nodes");
        t.Transfer(CountedArray(otherCount, others), "others");
        // Meets count a second time, after nodes has already set it, so this stored count has to
        // be compared with the first one.
        t.Transfer(CountedArray(count, ids), "ids");
    }
};
} // namespace

TEST(PackedBlob, ArraysThatShareACountMustAgree) {
    // Besides the equal pair, the second count is larger, larger after an empty array, and zero
    // after a filled one.
    for (auto [nodeCount, idCount] : {std::pair{2u, 2u}, {1u, 100u}, {0u, 5u}, {3u, 0u}}) {
        std::vector<uint32_t> words{nodeCount};
        for (uint32_t i = 0; i < nodeCount; ++i) { // mode, time, and i values
            words.insert(words.end(), {0, 0, i});
            words.resize(words.size() + i);
        }
        // One number for others, then the second count. The pair 2, 2 gives 13 words, or 52 bytes.
        words.insert(words.end(), {1, 0, idCount});
        words.resize(words.size() + idCount, 7);
        const auto* first = reinterpret_cast<const uint8_t*>(words.data());
        const SerializedBytes bytes(first, first + words.size() * sizeof(uint32_t));

        Arena arena;
        Skeleton skeleton;
        // The first array must replace this value rather than compare with it, or the equal pair
        // would be reported too.
        skeleton.count = 9; // a stale value
        MemoryCacheReader reader(bytes);
        StreamReadTransfer read(reader, 0, bytes.size());
        read.allocator = &arena;
        read.Transfer(skeleton, "");
        read.FinishReading();
        const bool agree = nodeCount == idCount;
        // On disagreement the shared count becomes 0, as no other value would be right for both
        // arrays.
        EXPECT_EQ(skeleton.count, agree ? nodeCount : 0);
        EXPECT_EQ(TakeReports().size(), agree ? 0u : 1u);
        if (agree) { EXPECT_EQ(skeleton.ids.Get()[1], 7u); }
    }
}

TEST(PackedBlob, IsRelocatable) {
    Arena arena;
    Clip clip;
    Fill(clip, arena);
    size_t sizes[2];
    for (bool share : {false, true}) {
        SerializedBytes blob;
        PackedBlobTransfer pack(blob);
        pack.shareDuplicates = share;
        pack.Transfer(clip, "");
        sizes[share] = blob.size();
        SerializedBytes moved = blob;
        // Overwrites the old place, so a pointer that still led there would find 0xcc bytes
        // instead of the expected values.
        blob.assign(blob.size(), 0xcc);
        const Clip& packed = *reinterpret_cast<Clip*>(moved.data());
        ExpectFilled(packed);
        EXPECT_EQ(packed.keys.Get()[1].values.Get() == packed.keys.Get()[2].values.Get(), share);
    }
    // Sharing saves one of the two equal arrays: four floats of 4 bytes.
    EXPECT_EQ(sizes[0] - sizes[1], 16u);
}

TEST(PackedBlob, DataIsNotSharedWithUnfinishedStructures) {
    Root zeros;
    // Two zeros look like fields of the root that haven't been filled in. If limits were shared
    // with the place of later, it would read 1 and 2 once that field is written.
    Limits limits{0, 0}, others;
    zeros.none = &others;
    zeros.limits = &limits;
    SerializedBytes blob;
    PackedBlobTransfer pack(blob);
    pack.shareDuplicates = true;
    pack.Transfer(zeros, "");
    const Root& packed = *reinterpret_cast<Root*>(blob.data());
    EXPECT_EQ(packed.limits->lowest, 0);
    EXPECT_EQ(packed.limits->highest, 0);
    EXPECT_EQ(packed.later[0], 1);
}

TEST(PackedBlob, EqualOffsetsMayHaveDifferentTargets) {
    // Each entry points back to a shared number. The two offsets are equal, the numbers differ.
    SerializedBytes blob;
    PackedBlobTransfer pack(blob);
    pack.shareDuplicates = true;
    int64_t numbers[] = {11, 22};
    auto put = [&](int64_t& number) {
        auto entry = pack.WriteOffsetPointer(true, 8);
        pack.BeginStruct(8, nullptr, 8);
        pack.TransferPointer(&number, 1);
        pack.EndStruct();
        // Comes after EndStruct, because the target's bytes must be complete before they can be
        // compared with earlier ones.
        pack.ShareDuplicateData(entry, 8);
        return entry;
    };
    pack.BeginStruct(64, nullptr, 8);
    pack.TransferPointer(&numbers[0], 1);
    pack.TransferPointer(&numbers[1], 1);
    // With the numbers at 64 and 72 and the entries at 80 and 88, both entries hold -16. Sharing
    // them by their bytes alone would lead the second one to 11.
    auto a = put(numbers[0]), b = put(numbers[1]);
    pack.EndStruct();
    auto follow = [&](size_t position) {
        int64_t offset;
        memcpy(&offset, &blob[position], 8);
        // A negative offset wraps around in size_t, and the sum wraps back: 80 with -16 gives 64.
        return position + size_t(offset);
    };
    int64_t found[2];
    memcpy(&found[0], &blob[follow(follow(a.pointer))], 8);
    memcpy(&found[1], &blob[follow(follow(b.pointer))], 8);
    EXPECT_THAT(found, ElementsAre(11, 22));
}

TEST(PackedBlob, OtherPlatforms) {
    for (int target : {-2, 19, 22, 24, 25}) EXPECT_TRUE(PackedBlobUses8ByteOffsets(target));
    for (int target : {-3, 0, 9, 20, 26}) EXPECT_FALSE(PackedBlobUses8ByteOffsets(target));
    Root root;
    Limits limits{1, 2};
    root.limits = &limits;
    SerializedBytes blob;
    // Target 9 has offsets of 4 bytes, as checked above, and the swap puts the highest byte first.
    PackedBlobTransfer pack(blob, kSwapBytes, 9);
    EXPECT_FALSE(pack.IsNativeTarget());
    pack.Transfer(root, "");
    // The id comes first, then 0 for the null pointer at 4. The pointer at 8 leads to
    // sizeof(Root), where the first target starts, so its offset is that size less its own
    // position.
    EXPECT_THAT(std::span(blob).first(12), ElementsAre(1, 2, 3, 4, 0, 0, 0, 0, 0, 0, 0, sizeof(Root) - 8));
    EXPECT_THAT(std::span(blob).subspan(sizeof(Root)), ElementsAre(0, 0, 0, 1, 0, 0, 0, 2));
}
