#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Threads/ThreadID.h"
#include <algorithm>
#include <utility>

namespace {
using Bytes = Vector<uint8_t, MemLabel::Serialization>;
constexpr char kEngineVersion[] = "4.6.7f1";

void PutBigEndian(uint8_t* to, uint32_t value) {
    for (int i = 0; i < 4; ++i) to[i] = uint8_t(value >> (24 - 8 * i));
}
uint32_t GetBigEndian(const uint8_t* p) { return uint32_t(p[0]) << 24 | p[1] << 16 | p[2] << 8 | p[3]; }

struct LocalIDs final : FileReferences {
    Vector<std::pair<InstanceID, int32_t>> ids;
    InstanceID ToInstanceID(int32_t, int32_t) override { return 0; }
    void ToFile(InstanceID id, int32_t& fileID, int32_t& pathID) override {
        auto found = std::lower_bound(ids.begin(), ids.end(), id, [](auto& a, InstanceID i) { return a.first < i; });
        fileID = 0;
        pathID = found != ids.end() && found->first == id ? found->second : 0;
    }
};
} // namespace

Bytes WriteSerializedFile(std::span<Object* const> objects) {
    LocalIDs local;
    for (size_t i = 0; i < objects.size(); ++i) local.ids.push_back({objects[i]->GetInstanceID(), int32_t(i + 1)});
    std::sort(local.ids.begin(), local.ids.end());
    Bytes data, file(20);
    Vector<SerializedFile::Record> records;
    for (size_t i = 0; i < objects.size(); ++i) {
        data.resize((data.size() + 3) & ~size_t(3)); // objects align by the position in the file
        uint32_t start = uint32_t(data.size());
        StreamWriteTransfer transfer(data, kReferencesByFile, &local);
        objects[i]->TransferBinaryWrite(transfer);
        records.push_back({int32_t(i + 1), start, uint32_t(data.size() - start), objects[i]->GetClassID(),
                           int16_t(objects[i]->GetClassID()), 0});
    }
    auto put = [&](const void* p, size_t n) {
        file.insert(file.end(), static_cast<const uint8_t*>(p), static_cast<const uint8_t*>(p) + n);
    };
    auto put32 = [&](int32_t v) { put(&v, 4); };
    put(kEngineVersion, sizeof kEngineVersion);
    put32(9), put32(0), put32(0), put32(int32_t(records.size()));
    put(records.data(), records.size() * sizeof records[0]);
    put32(0), put("", 1);
    PutBigEndian(&file[0], uint32_t(file.size() - 20));
    file.resize((file.size() + 15) & ~size_t(15));
    PutBigEndian(&file[8], 9), PutBigEndian(&file[12], uint32_t(file.size()));
    put(data.data(), data.size());
    PutBigEndian(&file[4], uint32_t(file.size()));
    return file;
}

bool SerializedFile::Open(CacheReader& cache) {
    m_Cache = &cache;
    auto fail = [&] {
        ReportError("Failed to read file '%s' because it is corrupted.", cache.GetPathName());
        return false;
    };
    uint64_t length = cache.GetFileSize();
    if (length < 20) return false;
    uint8_t header[20];
    StreamReadTransfer(cache, 0, 20).Read(header, 20);
    uint64_t metadataSize = GetBigEndian(header), fileSize = GetBigEndian(header + 4);
    m_DataOffset = GetBigEndian(header + 12);
    if (GetBigEndian(header + 8) != 9 || fileSize > length || m_DataOffset > fileSize || metadataSize > fileSize - 20 ||
        header[16])
        return false;
    StreamReadTransfer metadata(cache, 20, metadataSize);
    std::string version;
    for (char c = 1; c && !metadata.IsOutOfBounds();) {
        metadata.Read(&c, 1);
        if (c) version += c;
    }
    int32_t target, typeTrees, longIDs;
    metadata.TransferLeaf(target), metadata.TransferLeaf(typeTrees), metadata.TransferLeaf(longIDs);
    if (version != kEngineVersion || target != 9 || typeTrees || longIDs) return fail();
    m_Records.resize(metadata.ReadCount(sizeof(Record)));
    metadata.Read(m_Records.data(), m_Records.size() * sizeof(Record));
    if (metadata.IsOutOfBounds()) return fail();
    for (size_t i = 0; i < m_Records.size(); ++i)
        if (m_DataOffset + m_Records[i].start + uint64_t(m_Records[i].size) > fileSize ||
            (i ? m_Records[i - 1].localID : 0) >= m_Records[i].localID)
            return fail();
    return true;
}

const SerializedFile::Record* SerializedFile::FindRecord(int32_t localID) const {
    auto found = std::lower_bound(m_Records.begin(), m_Records.end(), localID,
                                  [](auto& r, int32_t id) { return r.localID < id; });
    return found != m_Records.end() && found->localID == localID && !found->destroyed ? &*found : nullptr;
}

Object* SerializedFile::ReadObject(const Record& record, InstanceID id, bool persistent, uint32_t transferFlags,
                                   FileReferences& references) {
    Object* object = ClassRegistry::CreateObject(record.classID, id);
    if (!object) {
        ReportError("Could not produce class with ID %d", record.classID);
        return nullptr;
    }
    object->MarkPersistent(persistent);
    uint64_t start = m_DataOffset + record.start;
    StreamReadTransfer transfer(*m_Cache, start, record.size, transferFlags | kReferencesByFile, &references);
    object->TransferBinaryRead(transfer);
    if (transfer.GetPosition() - start != record.size)
        ReportError("Mismatched serialization in the builtin class '%s'. (Read %d bytes but expected %d bytes)",
                    object->GetClassName(), int(transfer.GetPosition() - start), int(record.size));
    object->CheckConsistency();
    return object;
}

void FileLoader::ReadAll(LoadedObjectQueue& queue) {
    std::lock_guard lock(m_Mutex);
    m_IsLevel = true;
    for (const SerializedFile::Record& record : m_File.GetRecords()) {
        Object* object = record.destroyed
                             ? nullptr
                             : m_File.ReadObject(record, IDOf(record.localID), false, kOnLoadingThread, *this);
        if (!object) continue;
        object->AwakeAfterThreadedLoad();
        queue.Add(object);
    }
}

Object* FileLoader::Load(InstanceID id) {
    std::lock_guard lock(m_Mutex);
    const bool isMain = IsMainThread();
    struct Links final : GenerateIDFunctor {
        std::vector<InstanceID> open;
        InstanceID GenerateInstanceID(InstanceID linked, uint32_t metaFlags) override {
            if (metaFlags & kIsLink) open.push_back(linked);
            return linked;
        }
    } links;
    links.open = {id};
    for (PointerRemapTransfer find(links, false); !links.open.empty();) {
        InstanceID next = links.open.back();
        links.open.pop_back();
        if (next <= 0 || m_IsLevel || (next - m_First) % 2 || m_Pending.count(next) || m_Forgotten.count(next))
            continue;
        if (InstanceIDMap::Lock map; InstanceIDMap::Find(next)) continue;
        const SerializedFile::Record* record = m_File.FindRecord((next - m_First) / 2);
        Object* object =
            record ? m_File.ReadObject(*record, next, true, isMain ? 0u : uint32_t(kOnLoadingThread), *this) : nullptr;
        if (!object) continue;
        m_Pending[next] = object;
        m_PendingQueue.Add(object);
        if (!isMain) object->AwakeAfterThreadedLoad();
        object->TransferReferences(find);
    }
    auto found = m_Pending.find(id);
    Object* object = found == m_Pending.end() ? nullptr : found->second;
    if (object && isMain) IntegrateLoadedObjects(kAwakeFromFile);
    return object && !object->IsDestroyed() ? object : nullptr;
}

void FileLoader::IntegrateLoadedObjects(AwakeMode mode) {
    std::lock_guard lock(m_Mutex);
    LoadedObjectQueue queue = std::exchange(m_PendingQueue, {}); // waking may load more
    m_Pending.clear();
    queue.RegisterAll();
    queue.AwakeAll(mode);
}
void FileLoader::Forget(InstanceID id) {
    std::lock_guard lock(m_Mutex);
    m_Forgotten.insert(id);
}

InstanceID FileLoader::ToInstanceID(int32_t fileID, int32_t pathID) {
    return fileID || pathID <= 0 || pathID > (INT32_MAX - m_First) / 2 ? 0 : IDOf(pathID);
}
