#include "Runtime/Serialize/File/SerializedFile.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/ScriptingInterface.h"
#include "Runtime/Serialize/File/SerializedFileFormat.h"
#include "Runtime/Serialize/Stream/FileCacherRead.h"
#include "Runtime/Serialize/Stream/MemoryCacherReadBlocks.h"
#include "Runtime/Transfer/StreamReadTransfer.h"
#include "ScriptCore/Type.h"
#include <algorithm>

bool SerializedFile::OpenFile(const std::string& path, const ResourceImageGroup& images, size_t cacheSize,
                              size_t cacheCount, uint32_t options, uint64_t baseOffset) {
    std::copy(std::begin(images), std::end(images), m_ResourceImages);
    return Open(std::make_unique<FileCacherRead>(path, cacheSize, cacheCount), options, baseOffset);
}

bool SerializedFile::OpenMemory(const std::string& path, const uint8_t* const* blocks, uint64_t length,
                                uint64_t baseOffset, uint32_t options) {
    m_IsOpenedFromMemory = true;
    return Open(std::make_unique<MemoryCacherReadBlocks>(blocks, length, kMemoryBlockSize, path), options, baseOffset);
}

bool SerializedFile::Open(std::unique_ptr<CacheReaderBase> cache, uint32_t options, uint64_t baseOffset) {
    m_Cache = std::move(cache);
    m_Options = options | kReadFromFile;
    m_BaseOffset = baseOffset;
    return ReadSerializedFileHeader();
}

// ---- header and metadata

/// Reads the metadata from a copy in memory. After the first read that leaves it, everything is 0 and empty.
struct SerializedFile::Metadata {
    const char *cursor, *end;
    bool isDamaged = false;

    size_t GetBytesLeft() const { return size_t(end - cursor); }
    template <class T> T Read() {
        T value{};
        if (GetBytesLeft() < sizeof value) {
            isDamaged = true;
            cursor = end;
        } else {
            memcpy(&value, cursor, sizeof value);
            cursor += sizeof value;
        }
        return value;
    }
    std::string_view ReadText() {
        const char* begin = cursor;
        cursor = std::find(begin, end, '\0');
        std::string_view text(begin, size_t(cursor - begin));
        if (cursor == end)
            isDamaged = true;
        else
            ++cursor;
        return text;
    }
    size_t ReadCount(size_t smallestElement) {
        const uint32_t count = Read<uint32_t>();
        if (uint64_t(count) * smallestElement <= GetBytesLeft()) return count;
        isDamaged = true;
        return 0;
    }
};

bool SerializedFile::ReadSerializedFileHeader() {
    using namespace SerializedFileFormat;
    const uint64_t length = m_Cache->GetFileSize() - std::min(m_BaseOffset, m_Cache->GetFileSize());
    if (length < kHeaderSize) return false;
    uint8_t header[kHeaderSize];
    ReadFileCache(*m_Cache, header, m_BaseOffset, kHeaderSize);
    const uint64_t metadataSize = GetBigEndian(header), fileSize = GetBigEndian(header + 4);
    const uint32_t version = GetBigEndian(header + 8);
    const uint64_t dataOffset = GetBigEndian(header + 12);
    if (version == 1 || version > kNewestVersion || fileSize > length || metadataSize > fileSize) return false;

    // In older files the metadata stands at the end, after the byte order, and offsets count from the file's start.
    const bool isAtEnd = version < kNewestVersion;
    if (isAtEnd ? metadataSize == 0 : dataOffset > fileSize || metadataSize + kHeaderSize > fileSize) return false;
    uint8_t byteOrder = header[16];
    if (isAtEnd) ReadFileCache(*m_Cache, &byteOrder, m_BaseOffset + fileSize - metadataSize, 1);
    if (byteOrder > 1) return false;
    m_HasHeader = true;
    if (byteOrder == 1) {
        ReportError("The file '%s' is for platforms with another byte order. Build it for this one.",
                    m_Cache->GetCachePathName());
        return false;
    }

    Vector<char, MemLabel::Serialization> bytes(metadataSize - isAtEnd);
    ReadFileCache(*m_Cache, bytes.data(), m_BaseOffset + (isAtEnd ? fileSize - bytes.size() : kHeaderSize),
                  bytes.size());
    Metadata metadata{bytes.data(), bytes.data() + bytes.size()};
    const bool isRead = isAtEnd ? ReadSerializedFileMetadata(metadata, version, 0, fileSize - metadataSize)
                                : ReadSerializedFileMetadata(metadata, version, dataOffset, fileSize);
    if (!isRead) ReportError("Failed to read file '%s' because it is corrupted.", m_Cache->GetCachePathName());
    return isRead;
}

bool SerializedFile::ReadSerializedFileMetadata(Metadata& metadata, uint32_t version, uint64_t dataOffset,
                                                uint64_t dataEnd) {
    using namespace SerializedFileFormat;
    std::string engineVersion;
    if (version >= 7) engineVersion = metadata.ReadText();
    if (version >= 8) {
        const int target = metadata.Read<int32_t>();
        if (metadata.isDamaged) return false;
        if (target != kFileBuildTarget) {
            ReportError("The file can not be loaded because it was created for another build target that is not "
                        "compatible with this platform.\nPlease make sure to build asset bundles using the build "
                        "target platform that it is used by.\nFile's Build target is: %d\n",
                        target);
            return false;
        }
    }
    if (metadata.Read<uint32_t>() != 0)
        ReportError("Serialized file contains typetrees but the target can't use them. Will ignore typetrees.\n"
                    "[File '%s']",
                    m_Cache->GetCachePathName());
    const bool hasLongIDs = version >= 7 && metadata.Read<uint32_t>() != 0;

    const size_t objectCount = metadata.ReadCount(sizeof(SerializedObjectRecord) + (hasLongIDs ? 4 : 0));
    m_Objects.reserve(objectCount);
    for (size_t i = 0; i < objectCount; ++i) {
        SerializedObjectRecord record;
        record.localID = hasLongIDs ? int32_t(metadata.Read<int64_t>()) : metadata.Read<int32_t>();
        const uint64_t start = metadata.Read<uint32_t>() + dataOffset;
        record.byteSize = metadata.Read<uint32_t>();
        record.typeID = metadata.Read<int32_t>();
        record.classID = metadata.Read<int16_t>();
        record.isDestroyed = metadata.Read<uint16_t>();
        if (start > INT32_MAX || record.byteSize > INT32_MAX || start + record.byteSize > dataEnd) return false;
        if (i && record.localID <= m_Objects.back().localID) return false; // binary search needs ascending IDs
        record.byteStart = uint32_t(start);
        if (record.typeID == kFormerClassID) record.typeID = kCurrentClassID;
        if (record.classID == kFormerClassID) record.classID = kCurrentClassID;
        m_Objects.push_back(record);
    }

    if (objectCount && !(m_Options & kBuiltinResources)) {
        const size_t newline = engineVersion.find('\n');
        if (newline == engineVersion.npos ? engineVersion != kEngineVersion
                                          : engineVersion.compare(newline + 1, std::string::npos, "1") != 0) {
            ReportError("Invalid serialized file version. File: \"%s\". Expected version: 4.6.7f1. Actual version: %s.",
                        m_Cache->GetCachePathName(), engineVersion.c_str());
            return false;
        }
    }

    m_ExternalReferences.resize(metadata.ReadCount(version < 5 ? 1 : sizeof(SerializedFileReference::guid) + 5));
    for (SerializedFileReference& reference : m_ExternalReferences) {
        if (version >= 6) metadata.ReadText();
        if (version >= 5) {
            for (uint32_t& word : reference.guid) word = metadata.Read<uint32_t>();
            reference.type = metadata.Read<int32_t>();
        }
        reference.path = metadata.ReadText();
    }
    return !metadata.isDamaged; // a text that may follow is unused
}

// ---- objects

const SerializedObjectRecord* SerializedFile::FindRecord(int32_t localID) const {
    if (m_Objects.empty() || localID < m_Objects.front().localID) return nullptr;
    // Most files have no gaps between the IDs, so this guess is right. Gaps only move the record closer to the front.
    const uint64_t furthest = uint64_t(int64_t(localID) - m_Objects.front().localID);
    const auto last = m_Objects.begin() + int64_t(std::min<uint64_t>(furthest, m_Objects.size() - 1));
    if (last->localID == localID) return &*last;
    auto found = std::lower_bound(m_Objects.begin(), last, localID,
                                  [](auto& record, int32_t id) { return record.localID < id; });
    return found->localID == localID ? &*found : nullptr;
}

bool SerializedFile::IsAvailable(int32_t localID) const {
    const SerializedObjectRecord* record = FindRecord(localID);
    return record && !record->isDestroyed;
}

ClassID SerializedFile::GetClassID(int32_t localID) const {
    const SerializedObjectRecord* record = FindRecord(localID);
    return record ? record->classID : -1;
}

std::vector<int32_t> SerializedFile::GetAllFileIDs() const {
    std::vector<int32_t> localIDs;
    for (const SerializedObjectRecord& record : m_Objects) {
        const ClassInfo* info = ClassRegistry::FindClassInfo(record.classID);
        if (!record.isDestroyed && info && info->construct) localIDs.push_back(record.localID);
    }
    return localIDs;
}

bool SerializedFile::MarkObjectDestroyed(int32_t localID) {
    m_IsDirty = true;
    if (auto* record = const_cast<SerializedObjectRecord*>(FindRecord(localID))) {
        record->isDestroyed = true;
        return true;
    }
    auto place = std::lower_bound(m_Objects.begin(), m_Objects.end(), localID,
                                  [](auto& record, int32_t id) { return record.localID < id; });
    SerializedObjectRecord destroyed{};
    destroyed.localID = localID;
    destroyed.isDestroyed = true;
    m_Objects.insert(place, destroyed);
    return false;
}

/// Explains why a script component was read wrongly: without its class, it reads none of its fields.
static std::string LineAboutScript(Object& behaviour) {
    if (const Script::ScriptObject* script = behaviour.GetScriptingObject())
        return "\nIf the stored fields of '" + script->GetType().name + "' have changed, pack the game again.";
    const std::string reason = IScripting::installed ? IScripting::installed->ExplainMissingScript(behaviour) : "";
    return reason.empty() ? "" : "\n" + reason;
}

Object* SerializedFile::ReadObjectData(int32_t localID, InstanceID instanceID, bool isPersistent,
                                       uint32_t transferFlags, FileReferences& references, Object* object) {
    const SerializedObjectRecord* record = FindRecord(localID);
    if (!record || record->isDestroyed) return nullptr;
    if (!object) object = ClassRegistry::CreateObject(record->classID, instanceID);
    if (!object) {
        ReportError("Could not produce class with ID %d\n[Object %d of the file '%s']", record->classID, localID,
                    m_Cache->GetCachePathName());
        return nullptr;
    }
    object->MarkPersistent(isPersistent);

    const uint64_t start = m_BaseOffset + record->byteStart;
    StreamReadTransfer transfer(*m_Cache, start, record->byteSize, m_Options | transferFlags, &references);
    transfer.SetResourceImages(m_ResourceImages);
    object->TransferBinaryRead(transfer);
    const int read = int(transfer.FinishReading() - start), expected = int(record->byteSize);
    if (read != expected) {
        if (record->classID == KnownClasses::kScriptBehaviour)
            ReportError("A script behaviour has a different serialization layout when loading. (Read %d bytes but "
                        "expected %d bytes)\nDid you #ifdef ULMAR_EDITOR a section of your serialized properties in "
                        "any of your scripts?\n[Object %d of the file '%s']%s",
                        read, expected, localID, m_Cache->GetCachePathName(), LineAboutScript(*object).c_str());
        else
            ReportError("Mismatched serialization in the builtin class '%s'. (Read %d bytes but expected %d bytes)"
                        "\n[Object %d of the file '%s']",
                        object->GetClassName(), read, expected, localID, m_Cache->GetCachePathName());
    } else if (record->classID == KnownClasses::kScriptBehaviour &&
               (transfer.IsOutOfBounds() || !object->GetScriptingObject())) {
        // The size is right even so when a class got new fields at its end, and when an unknown class has no fields.
        if (const std::string reason = LineAboutScript(*object); !reason.empty())
            ReportError("A script behaviour can't be read as it was packed.\n[Object %d of the file '%s']%s", localID,
                        m_Cache->GetCachePathName(), reason.c_str());
    }
    object->CheckConsistency();
    if (m_Options & kBuiltinResources)
        object->Object::SetHideFlags(kHideAndDontSave | kHideInInspector); // GameObject's own needs its components
    return object;
}
