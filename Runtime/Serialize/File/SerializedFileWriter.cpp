#include "Runtime/Serialize/File/SerializedFileWriter.h"
#include "Runtime/Core/Memory/Align.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Serialize/File/SerializedFileFormat.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include <algorithm>
#include <cassert>
#include <map>

using namespace SerializedFileFormat;

void SerializedFileWriter::Add(const std::string& file, Object& object) {
    const Vector<Object*>& objects = m_Files[file];
    AddAt(file, objects.empty() ? 1 : m_Places[objects.back()->GetInstanceID()].localID + 1, object);
}

void SerializedFileWriter::AddAt(const std::string& file, int32_t localID, Object& object) {
    Vector<Object*>& objects = m_Files[file];
    assert(objects.empty() || m_Places.at(objects.back()->GetInstanceID()).localID < localID);
    objects.push_back(&object);
    AddExisting(file, localID, object.GetInstanceID());
}

void SerializedFileWriter::AddExisting(const std::string& file, int32_t localID, InstanceID object) {
    m_Places[object] = {&m_Files.try_emplace(file).first->first, localID};
}

struct SerializedFileWriter::References final : FileReferences {
    References(const std::unordered_map<InstanceID, Place>& p, const std::string& f) : places(p), files{&f} {}
    InstanceID FileAndPathIDToInstanceID(int32_t, int32_t) override { return 0; }
    void InstanceIDToFileAndPathID(InstanceID id, int32_t& fileID, int32_t& pathID) override {
        fileID = pathID = 0;
        auto found = places.find(id);
        if (found == places.end()) return;
        auto file = std::find(files.begin(), files.end(), found->second.file);
        fileID = int32_t(file - files.begin());
        pathID = found->second.localID;
        if (file == files.end()) files.push_back(found->second.file);
    }
    const std::unordered_map<InstanceID, Place>& places;
    std::vector<const std::string*> files; // indexed by file ID: the file itself, then those that it refers to
};

namespace {
class MetadataWriter {
public:
    explicit MetadataWriter(SerializedBytes& bytes) : m_Bytes(bytes) {}
    template <class T> void Put(const T& value) { PutBytes(&value, sizeof value); }
    void PutText(std::string_view text) {
        PutBytes(text.data(), text.size());
        Put('\0');
    }
    void PutTypeTree(const TypeTree& node) {
        PutText(node.type), PutText(node.name);
        Put(node.byteSize), Put(node.index), Put(int32_t(node.isArray)), Put(node.version), Put(node.metaFlags);
        Put(int32_t(node.children.size()));
        for (auto& child : node.children) PutTypeTree(*child);
    }

private:
    void PutBytes(const void* from, size_t size) {
        const uint8_t* bytes = static_cast<const uint8_t*>(from);
        m_Bytes.insert(m_Bytes.end(), bytes, bytes + size);
    }
    SerializedBytes& m_Bytes;
};
} // namespace

static void PutTypeTrees(MetadataWriter& metadata, std::span<Object* const> objects) {
    std::map<ClassID, Object*> examples;
    for (Object* object : objects) examples.emplace(object->GetClassID(), object);
    metadata.Put(int32_t(examples.size()));
    for (auto [id, object] : examples) {
        TypeTree tree;
        GenerateTypeTreeOfObject(*object, tree);
        metadata.Put(int32_t(id));
        metadata.PutTypeTree(tree);
    }
}

SerializedBytes SerializedFileWriter::Write(const std::string& file, Content content) {
    const auto& [path, objects] = *m_Files.try_emplace(file).first;
    References references(m_Places, path);
    SerializedBytes data;
    MemoryCacheWriter cache(data);
    StreamWriteTransfer transfer(cache, 0, &references);
    Vector<SerializedObjectRecord> records;
    for (Object* object : objects) {
        transfer.Align();
        const uint64_t start = transfer.GetPosition();
        object->TransferBinaryWrite(transfer);
        const uint64_t size = transfer.GetPosition() - start;
        records.push_back({m_Places[object->GetInstanceID()].localID, uint32_t(start), uint32_t(size),
                           object->GetClassID(), int16_t(object->GetClassID()), false});
    }
    transfer.FinishWriting();

    SerializedBytes bytes(kHeaderSize);
    MetadataWriter metadata(bytes);
    metadata.PutText(kEngineVersion);
    metadata.Put(kFileBuildTarget);
    if (content == kObjectsAndTypeTrees)
        PutTypeTrees(metadata, objects);
    else
        metadata.Put(int32_t(0));
    metadata.Put(int32_t(0)); // local IDs have 32 bits
    metadata.Put(int32_t(records.size()));
    for (const SerializedObjectRecord& record : records) metadata.Put(record);
    metadata.Put(int32_t(references.files.size() - 1));
    for (size_t i = 1; i < references.files.size(); ++i) {
        metadata.PutText("");
        metadata.Put(SerializedFileReference().guid);
        metadata.Put(SerializedFileReference().type);
        metadata.PutText(*references.files[i]);
    }
    metadata.PutText("");

    const size_t metadataSize = bytes.size() - kHeaderSize;
    bytes.resize(AlignUp(bytes.size(), 16)); // alignment counts from the file's start
    const size_t dataOffset = bytes.size(), size = dataOffset + data.size();
    if (size > INT32_MAX) {
        ReportError("The file '%s' would have %zu bytes. Split it: 2 GB is the limit.", path.c_str(), size);
        return {};
    }
    PutBigEndian(&bytes[0], uint32_t(metadataSize));
    PutBigEndian(&bytes[4], uint32_t(size));
    PutBigEndian(&bytes[8], kNewestVersion);
    PutBigEndian(&bytes[12], uint32_t(dataOffset));
    bytes.insert(bytes.end(), data.begin(), data.end());
    return bytes;
}

SerializedBytes WriteSerializedFile(std::span<Object* const> objects) {
    SerializedFileWriter writer;
    for (Object* object : objects) writer.Add("", *object);
    return writer.Write("");
}
