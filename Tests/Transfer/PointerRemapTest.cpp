/*
 * Checks how references between objects are visited, replaced and stored. A PointerRemapTransfer
 * runs an object's Transfer method and passes the references it meets to a functor, together with
 * the flags of the field around them. The functor's answer is stored only if the transfer was told
 * to do so. The last test writes a reference and reads it back, with and without a translation
 * between instance IDs and pairs of file and path.
 */
#include "Runtime/Transfer/PointerRemapTransfer.h"
#include "Tests/Transfer/Support.h"
#include <map>
#include <set>

namespace {
struct Link {
    static constexpr const char* kTypeName = "PPtr<Thing>";
    InstanceID id = 0;
    template <class Kind> void Transfer(Kind& t) { t.TransferReference(id); }
    // Needed as the key order of the map in Owner. It depends on the id, so replacing ids changes
    // the order.
    bool operator<(const Link& other) const { return id < other.id; }
};

struct Owner {
    static constexpr const char* kTypeName = "Owner";
    Link own;
    std::vector<Link> children;
    std::map<std::string, Link> named;
    std::map<Link, int> counts;
    std::vector<std::string> texts = {"not looked at"};
    int setterCalls = 0;
    template <class Kind> void Transfer(Kind& t) {
        t.Transfer(own, "m_Own");
        t.Transfer(children, "m_Children", kStrongReference);
        t.Transfer(named, "m_Named", 1);
        t.Transfer(counts, "m_Counts");
        t.Transfer(texts, "m_Texts");
        t.TransferProperty(
            "m_Property", [&] { return own; }, [&](Link) { ++setterCalls; });
    }
};

struct Functor final : GenerateIDFunctor {
    std::vector<std::pair<InstanceID, uint32_t>> seen;
    InstanceID GenerateInstanceID(InstanceID id, uint32_t metaFlags) override {
        seen.push_back({id, metaFlags});
        // The negative id makes a replaced reference easy to tell from an untouched one, except
        // for 0.
        return -id;
    }
};

struct References final : FileReferences {
    // File 3 and path 5 give 305, and the division below takes it apart again. This holds for
    // paths from 0 to 99.
    InstanceID FileAndPathIDToInstanceID(int32_t fileID, int32_t pathID) override { return fileID * 100 + pathID; }
    void InstanceIDToFileAndPathID(InstanceID id, int32_t& fileID, int32_t& pathID) override {
        fileID = id / 100, pathID = id % 100;
    }
};
} // namespace

TEST(PointerRemap, VisitsEveryReferenceWithTheFlagsAroundIt) {
    Owner owner{{1}, {{2}, {0}}, {{"a", {3}}}, {{{4}, 40}, {{5}, 50}}};
    Functor functor;
    // In the order of the Transfer calls. The id 0 is visited like others, and the last entry
    // comes from the property.
    const std::vector<std::pair<InstanceID, uint32_t>> expected = {
        {1, 0}, {2, kStrongReference}, {0, kStrongReference}, {3, 1}, {4, 0}, {5, 0}, {1, 0}};
    PointerRemapTransfer(functor, false).Transfer(owner, "");
    EXPECT_EQ(functor.seen, expected);
    EXPECT_EQ(owner.children[0].id, 2);
    EXPECT_EQ(owner.setterCalls, 0);

    functor.seen.clear();
    PointerRemapTransfer(functor, true).Transfer(owner, "");
    // Only the number is compared: own is replaced first, so the property now shows -1 where the
    // first pass saw 1.
    EXPECT_EQ(functor.seen.size(), expected.size());
    EXPECT_EQ(owner.children[0].id, -2);
    EXPECT_EQ(owner.named["a"].id, -3);
    EXPECT_EQ(owner.counts.begin()->first.id, -5); // the map is sorted by the new keys
    // The value has stayed with its key, though the entries changed places.
    EXPECT_EQ(owner.counts.find({-4})->second, 40);
    EXPECT_EQ(owner.setterCalls, 1);
}

TEST(PointerRemap, ReferencesAreStoredByFileOrByInstanceID) {
    References references;
    // The casts give both list elements one type, without which the loop's list can't be deduced.
    for (FileReferences* translate :
         {static_cast<FileReferences*>(nullptr), static_cast<FileReferences*>(&references)}) {
        Link link{305}, read;
        SerializedBytes bytes;
        MemoryCacheWriter writer(bytes);
        StreamWriteTransfer write(writer, kReferencesByFile, translate);
        write.Transfer(link, "");
        write.FinishWriting();
        // Without a translation the instance ID is stored despite the flag: 305 is 0x131, so 0x31
        // and 1, lowest byte first. Both forms take 8 bytes.
        EXPECT_THAT(bytes, translate ? ElementsAre(3, 0, 0, 0, 5, 0, 0, 0) : ElementsAre(0x31, 1, 0, 0, 0, 0, 0, 0));
        MemoryCacheReader reader(bytes);
        // The bytes don't tell which form they have, so the reader needs the same translation as
        // the writer.
        StreamReadTransfer(reader, 0, 8, 0, translate).Transfer(read, "");
        EXPECT_EQ(read.id, 305);
    }
}
