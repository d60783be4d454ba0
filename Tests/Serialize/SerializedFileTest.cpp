/*
 * Tests how serialized files are opened, checked and read, mostly with files that are put together
 * piece by piece so that single fields can be wrong. The fixture turns an item into bytes,
 * Parts::Write wraps them in the header and metadata of the chosen version, OpenedFile opens the
 * result from memory and ReadItem makes an object of it. The last test uses the real writer
 * instead and expects the same objects from disk and from memory. Reports pile up until
 * TakeReports removes them, so they are taken before the next step that is expected to leave some.
 */
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Serialize/File/SerializedFileFormat.h"
#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Serialize/Support.h"
#include "Tests/Support/TemporaryFolder.h"

namespace {
// Gives references numbers that show both of their parts: object 1 of external file 2 becomes 2 *
// 100 + 1 = 201. File 0 is the file itself, so its objects keep their local ID, and a null
// reference stays 0. Reading does not need the way back.
struct References final : FileReferences {
    InstanceID FileAndPathIDToInstanceID(int32_t fileID, int32_t pathID) override { return fileID * 100 + pathID; }
    void InstanceIDToFileAndPathID(InstanceID, int32_t&, int32_t&) override {}
};

/// A file in memory, in blocks like those of a downloaded bundle.
struct OpenedFile : SerializedFile {
    explicit OpenedFile(const SerializedBytes& content, uint32_t options = 0, uint64_t baseOffset = 0)
        : bytes(content) {
        // The blocks point into this object's own copy of the content, as the argument is often a
        // temporary. The copy must not be resized while the file is in use. Empty content gives no
        // blocks.
        for (size_t i = 0; i < bytes.size(); i += kMemoryBlockSize) blocks.push_back(&bytes[i]);
        isOpen = OpenMemory("level0", blocks.data(), bytes.size(), baseOffset, options);
    }
    // The instance ID is twice the local one, so object 5 becomes 10. Reading does not register
    // the object, which is why that is done here. The result is null if reading fails or gives
    // something other than an Item.
    Item* ReadItem(int32_t localID) {
        DestroyObjectChecked(InstanceIDMap::Find(2 * localID)); // left by an earlier call
        References references;
        Object* object = ReadObjectData(localID, 2 * localID, false, 0, references);
        if (object) ObjectAccess::Register({&object, 1});
        return DynamicCast<Item>(object);
    }
    SerializedBytes bytes;
    std::vector<const uint8_t*> blocks;
    bool isOpen;
};

/// Writes a file of any version, with fields that a test can damage one by one.
struct Parts {
    uint32_t version = 9;
    std::string engineVersion = "4.6.7f1";
    int32_t buildTarget = 9, typeTreeCount = 0, longIDs = 0;
    int32_t objectCount = 1, referenceCount = 1;
    // Object 5 at the very start of the data. A size of 0 stands for the size of the data that
    // Write gets.
    SerializedObjectRecord record = {5, 0, 0, 1012, 1012, 0};
    uint32_t byteOrder = 0;
    int32_t metadataSize = -1, fileSize = -1, dataOffset = -1; // -1 means the right value

    // Builds the metadata on its own first, because its size decides where the data begins in
    // version 9. Older versions have it behind the data. The space for the header is reserved at
    // the start and filled in at the end, once all sizes are known.
    SerializedBytes Write(const SerializedBytes& data) const {
        SerializedBytes metadata, file(SerializedFileFormat::kHeaderSize);
        // Appends the bytes as they lie in memory. `byteOrder` therefore changes only the mark in
        // the file, not the order in which the metadata is really written.
        auto put = [&](const auto& value) {
            auto* bytes = reinterpret_cast<const uint8_t*>(&value);
            metadata.insert(metadata.end(), bytes, bytes + sizeof value);
        };
        auto putText = [&](const std::string& text) {
            // The terminating zero is written too, as it marks the end of the text.
            metadata.insert(metadata.end(), &text[0], &text[text.size()] + 1);
        };
        const bool isAtEnd = version < 9;
        SerializedObjectRecord stored = record;
        if (!stored.byteSize) stored.byteSize = uint32_t(data.size());
        // Old versions count byteStart from the start of the file, so the header is added to it;
        // version 9 counts from the data offset. The old byte order mark is the first byte of the
        // metadata instead of a part of the header.
        if (isAtEnd) stored.byteStart += uint32_t(file.size()), put(uint8_t(byteOrder));
        if (version >= 7) putText(engineVersion);
        if (version >= 8) put(buildTarget);
        put(typeTreeCount);
        if (version >= 7) put(longIDs);
        put(objectCount);
        // Any count other than 0 writes exactly one record, so an objectCount of 1000000 promises
        // far more than the metadata holds.
        if (objectCount) {
            put(stored.localID);
            if (longIDs && version >= 7) put(77); // the upper half is ignored
            // The 16 bytes behind the local ID go out in one piece, so the fields of
            // SerializedObjectRecord must lie in memory just as they do in the file.
            const auto* rest = reinterpret_cast<const uint8_t*>(&stored) + 4;
            metadata.insert(metadata.end(), rest, rest + 16);
        }
        put(referenceCount);
        if (version >= 6) putText("ignored");
        // Four words of the GUID and then the type. EveryVersionIsRead expects them back as
        // guid[3] == 4 and type 8.
        if (version >= 5)
            for (int word : {1, 2, 3, 4, 8}) put(word);
        putText("sharedassets0.assets");
        if (version >= 5) putText("");

        if (!isAtEnd) file.insert(file.end(), metadata.begin(), metadata.end());
        // Rounds up to a multiple of 4, for example from 61 to 64, so that the data starts
        // aligned.
        file.resize((file.size() + 3) & ~size_t(3));
        const size_t begin = file.size();
        file.insert(file.end(), data.begin(), data.end());
        if (isAtEnd) file.insert(file.end(), metadata.begin(), metadata.end());
        using SerializedFileFormat::PutBigEndian;
        // The numbers of the header are big-endian in every version, unlike the metadata.
        PutBigEndian(&file[0], uint32_t(metadataSize >= 0 ? size_t(metadataSize) : metadata.size()));
        PutBigEndian(&file[4], uint32_t(fileSize >= 0 ? size_t(fileSize) : file.size()));
        PutBigEndian(&file[8], version);
        PutBigEndian(&file[12], uint32_t(dataOffset >= 0 ? size_t(dataOffset) : begin));
        if (!isAtEnd) file[16] = uint8_t(byteOrder);
        return file;
    }
};

struct SerializedFileTest : SerializeTest {
    // The base class has set up the object model by now, which Make needs. What the tests use is
    // the bare bytes of the item, with no file around them yet.
    SerializedFileTest() {
        Item* item = Make("stone", nullptr, Make("next"));
        item->m_Numbers = {1, 2, 3};
        item->m_Level = 77;
        WriteObjectToVector(*item, data);
    }
    ~SerializedFileTest() override { data = {}; }
    SerializedBytes data;
};
constexpr char kCorrupted[] = "Failed to read file 'level0' because it is corrupted.";
} // namespace

TEST_F(SerializedFileTest, EveryVersionIsRead) {
    for (uint32_t version : {0, 2, 3, 4, 5, 6, 7, 8, 9})
        for (int longIDs : {0, 1}) {
            // The field exists only from version 7 on, so this would test the same file twice.
            if (version < 7 && longIDs) continue;
            SerializedBytes bytes = Parts{.version = version, .longIDs = longIDs}.Write(data);
            bytes.insert(bytes.begin(), 8, 0xee); // so that the file starts at offset 8
            // Files before version 7 hold no engine version and are opened as built-in resources
            // here. Their objects are expected to have hide flags 15 below.
            OpenedFile file(bytes, version < 7 ? kBuiltinResources : 0, 8);
            ASSERT_TRUE(file.isOpen) << version;
            EXPECT_THAT(file.GetAllFileIDs(), ElementsAre(5));
            EXPECT_EQ(file.GetClassID(5), 1011); // stored as 1012, its former ID
            ASSERT_EQ(file.GetExternalReferences().size(), 1u);
            EXPECT_EQ(file.GetExternalReferences()[0].path, "sharedassets0.assets");
            EXPECT_EQ(file.GetExternalReferences()[0].type, version < 5 ? 0 : 8);
            EXPECT_EQ(file.GetExternalReferences()[0].guid[3], version < 5 ? 0u : 4u);
            Item* item = file.ReadItem(5);
            ASSERT_NE(item, nullptr);
            EXPECT_STREQ(item->GetName(), "stone");
            EXPECT_THAT(item->m_Numbers, ElementsAre(1, 2, 3));
            // The item of the fixture had 77 here, but 3 must come back.
            EXPECT_EQ(item->m_Level, 3);
            EXPECT_EQ(item->GetHideFlags(), version < 7 ? 15 : 0);
            DestroyObjectChecked(item);
        }
}

TEST_F(SerializedFileTest, InconsistentFilesAreRefused) {
    const uint32_t size = uint32_t(data.size());
    // `reports` lists what must be reported, in order; if it is empty, the file must be refused
    // silently. In "sums that wrap", 0xfffffff0 + 0x20 is 0x10 in 32 bits, so the end of the
    // object seems to lie inside the file. In "old object in the metadata", the object starts 8
    // bytes late, so its end runs into the metadata behind the data without leaving the file.
    struct Case {
        const char* what;
        Parts parts;
        std::vector<std::string> reports;
    } cases[] = {
        {"version 1", {.version = 1}, {}},
        {"version 10", {.version = 10}, {}},
        {"byte order 2", {.byteOrder = 2}, {}},
        {"old byte order 2", {.version = 8, .byteOrder = 2}, {}},
        {"file longer than it is", {.fileSize = 5000}, {}},
        {"file shorter than its header", {.fileSize = 19}, {}},
        {"metadata longer than the file", {.metadataSize = 5000}, {}},
        {"old metadata longer than the file", {.version = 7, .metadataSize = 5000}, {}},
        {"old file without metadata", {.version = 7, .metadataSize = 0}, {}},
        {"data behind the end", {.dataOffset = 5000}, {}},
        {"another byte order",
         {.byteOrder = 1},
         {"The file 'level0' is for platforms with another byte order. Build it for this one."}},
        {"old, another byte order",
         {.version = 6, .byteOrder = 1},
         {"The file 'level0' is for platforms with another byte order. Build it for this one."}},
        {"metadata cut short", {.metadataSize = 40}, {kCorrupted}},
        {"no metadata", {.metadataSize = 0}, {kCorrupted}},
        {"build target", {.buildTarget = 13}, {"File's Build target is: 13\n", kCorrupted}},
        {"a million objects", {.objectCount = 1000000}, {kCorrupted}},
        {"negative count", {.objectCount = -1}, {kCorrupted}},
        {"a million references", {.referenceCount = 1000000}, {kCorrupted}},
        {"object too long", {.record = {5, 0, size + 1, 1011, 1011, 0}}, {kCorrupted}},
        {"object behind the end", {.record = {5, 1000, 4, 1011, 1011, 0}}, {kCorrupted}},
        {"sums that wrap", {.record = {5, 0xfffffff0, 0x20, 1011, 1011, 0}}, {kCorrupted}},
        {"old object in the metadata", {.version = 8, .record = {5, 8, size, 1011, 1011, 0}}, {kCorrupted}},
        {"engine version",
         {.engineVersion = "4.6.8f1"},
         {"Invalid serialized file version. File: \"level0\". Expected version: 4.6.7f1. Actual version: 4.6.8f1.",
          kCorrupted}},
        {"engine version with a wrong revision",
         {.engineVersion = "4.6.7f1\n2"},
         {"Actual version: 4.6.7f1\n2.", kCorrupted}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        EXPECT_FALSE(OpenedFile(each.parts.Write(data)).isOpen);
        const std::vector<std::string> reports = TakeReports();
        // Stops here if the counts differ, since the loop uses one index for both lists.
        ASSERT_EQ(reports.size(), each.reports.size());
        for (size_t i = 0; i < reports.size(); ++i) EXPECT_THAT(reports[i], HasSubstr(each.reports[i]));
    }
    // First too few bytes for a header, then none at all, then a base offset far behind the end of
    // the file.
    EXPECT_FALSE(OpenedFile(SerializedBytes(19)).isOpen);
    EXPECT_FALSE(OpenedFile({}).isOpen);
    EXPECT_FALSE(OpenedFile(Parts().Write(data), 0, 1 << 20).isOpen);
}

TEST_F(SerializedFileTest, SomeVersionTextsPass) {
    // A different version passes with "\n1" behind it, whereas even the right one is refused with
    // "\n2" in the test above.
    EXPECT_TRUE(OpenedFile(Parts{.engineVersion = "custom\n1"}.Write(data)).isOpen);
    EXPECT_TRUE(OpenedFile(Parts{.engineVersion = "any"}.Write(data), kBuiltinResources).isOpen);
    // Without objects, the version text is not held against the file.
    Parts empty{.engineVersion = "any", .objectCount = 0};
    EXPECT_TRUE(OpenedFile(empty.Write(data)).isOpen);
}

TEST_F(SerializedFileTest, ATypeTreeCountIsReportedAndIgnored) {
    // Parts writes the count but no tree, so the fields that follow are still found in their place
    // when the count is ignored.
    EXPECT_STREQ(OpenedFile(Parts{.typeTreeCount = 1}.Write(data)).ReadItem(5)->GetName(), "stone");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Will ignore typetrees.\n[File 'level0']")));
}

TEST_F(SerializedFileTest, AnObjectThatReadsMoreOrLessThanItHasIsReported) {
    const int size = int(data.size());
    // Adds four zero bytes. Parts records the new size, so the item ends 4 bytes before its record
    // does.
    data.resize(data.size() + 4);
    EXPECT_STREQ(OpenedFile(Parts().Write(data)).ReadItem(5)->GetName(), "stone");
    char text[200];
    snprintf(text, sizeof text,
             "Mismatched serialization in the builtin class 'Item'. (Read %d bytes but expected %d bytes)\n"
             "[Object 5 of the file 'level0']",
             size, size + 4);
    EXPECT_THAT(TakeReports(), ElementsAre(text));
    // Now the last 8 bytes of the item are missing. m_Level, which is 3 when read from a whole
    // item, becomes 0.
    data.resize(size_t(size) - 8);
    EXPECT_EQ(OpenedFile(Parts().Write(data)).ReadItem(5)->m_Level, 0);
    EXPECT_EQ(TakeReports().size(), 2u);

    // The bytes of an Item do not fit a script, class 114. Other reports may come along with the
    // expected one.
    OpenedFile script(Parts{.record = {5, 0, 0, 114, 114, 0}}.Write(data));
    EXPECT_EQ(script.ReadItem(5), nullptr);
    EXPECT_THAT(TakeReports(), testing::Contains(HasSubstr("A script behaviour has a different serialization layout")));
    OpenedFile unknown(Parts{.record = {5, 0, 0, 999, 999, 0}}.Write(data));
    EXPECT_EQ(unknown.ReadItem(5), nullptr);
    EXPECT_THAT(TakeReports(), ElementsAre("Could not produce class with ID 999\n[Object 5 of the file 'level0']"));
    // After the failed read, the file no longer lists the object.
    EXPECT_TRUE(unknown.GetAllFileIDs().empty());
}

TEST_F(SerializedFileTest, ObjectsAreMarkedAsDestroyed) {
    OpenedFile file(Parts().Write(data));
    EXPECT_FALSE(file.IsDirty());
    EXPECT_TRUE(file.IsAvailable(5));
    EXPECT_TRUE(file.MarkObjectDestroyed(5));
    EXPECT_TRUE(file.IsDirty());
    EXPECT_FALSE(file.IsAvailable(5));
    EXPECT_EQ(file.ReadItem(5), nullptr);
    EXPECT_TRUE(file.GetAllFileIDs().empty());
    // The file has no objects 9 and 2, so there is nothing to mark.
    EXPECT_FALSE(file.MarkObjectDestroyed(9));
    EXPECT_FALSE(file.MarkObjectDestroyed(2));
    EXPECT_FALSE(file.IsAvailable(9));
    // The one object has ID 5, but the calls with ID 9 above count as well.
    EXPECT_EQ(file.GetHighestID(), 9);
    EXPECT_EQ(file.GetClassID(3), -1);
}

TEST_F(SerializedFileTest, WrittenFilesReferToEachOther) {
    Item *shared = Make("shared"), *builtin = Make("builtin"), *elsewhere = Make("elsewhere");
    // `first` owns `second` in the same file and refers to `builtin`. `second` owns `shared` and
    // refers to `elsewhere`, which is not added to any file.
    Item *second = Make("second", shared, elsewhere), *first = Make("first", second, builtin);
    second->m_Numbers.resize(100'000, 7); // spans several blocks
    SerializedFileWriter writer;
    // The order of these calls gives `first` the local ID 1 and `second` the local ID 2.
    writer.Add("level0", *first);
    writer.Add("level0", *second);
    writer.Add("sharedassets0.assets", *shared);
    // Names an object of a file that is not written here, so that others can refer to it by its ID
    // there.
    writer.AddExisting("library/ulmar default resources", 10204, builtin->GetInstanceID());
    const SerializedBytes bytes = writer.Write("level0");

    const TemporaryFolder folder;
    const std::string path = folder / "level0";
    WriteBytesToFile(bytes.data(), bytes.size(), path);
    SerializedFile onDisk;
    ASSERT_TRUE(onDisk.OpenFile(path, {}, 7168, 2));
    OpenedFile inMemory(bytes);
    for (SerializedFile* file : {&onDisk, static_cast<SerializedFile*>(&inMemory)}) {
        EXPECT_EQ(file->IsOpenedFromMemory(), file == &inMemory);
        ASSERT_EQ(file->GetExternalReferences().size(), 2u);
        EXPECT_EQ(file->GetExternalReferences()[0].path, "library/ulmar default resources");
        EXPECT_EQ(file->GetExternalReferences()[1].path, "sharedassets0.assets");
        References references;
        Object* objects[2];
        // Both objects are read before either is registered, with the instance IDs 2 and 4.
        for (int i = 0; i < 2; ++i) objects[i] = file->ReadObjectData(i + 1, 2 * i + 2, true, 0, references);
        ObjectAccess::Register(objects);
        auto* one = static_cast<Item*>(objects[0]);
        auto* two = static_cast<Item*>(objects[1]);
        EXPECT_TRUE(one->IsPersistent());
        // By the rule of References, `second` is 0 * 100 + 2 = 2, `builtin` is object 10204 of
        // external file 1, and `shared` is object 1 of external file 2. The reference to
        // `elsewhere` was written as null.
        EXPECT_EQ(one->m_Owned.GetInstanceID(), 2);
        EXPECT_EQ(one->m_Next.GetInstanceID(), 100 + 10204);
        EXPECT_EQ(two->m_Owned.GetInstanceID(), 200 + 1);
        EXPECT_EQ(two->m_Next.GetInstanceID(), 0);
        EXPECT_EQ(two->m_Numbers, second->m_Numbers);
        // Emptied first, so that equal numbers afterwards prove that the second read filled this
        // object.
        two->m_Numbers.clear();
        EXPECT_EQ(file->ReadObjectData(2, 4, true, 0, references, two), two); // read again into the same object
        EXPECT_EQ(two->m_Numbers, second->m_Numbers);
        // Frees the instance IDs 2 and 4, which the next file uses again.
        for (Object* object : objects) DestroyObjectChecked(object);
    }

    // Here real trees follow the count. As they are ignored, their bytes are taken for the next
    // fields, and the file counts as corrupted.
    EXPECT_FALSE(OpenedFile(writer.Write("level0", SerializedFileWriter::kObjectsAndTypeTrees)).isOpen);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Will ignore typetrees"), HasSubstr("corrupted")));
}
