#include "Runtime/Serialize/Persistent/FileObjectIDMap.h"
#include <algorithm>
#include <utility>

bool FileObjectIDMap::InstanceIDToFileAndLocal(InstanceID id, FileObjectKey& key) const {
    if (IsInBlock(id)) {
        key = {m_Block.file, (id - m_Block.base) / 2};
        return true;
    }
    auto found = m_Keys.find(id);
    key = found == m_Keys.end() ? FileObjectKey() : found->second;
    return found != m_Keys.end();
}

InstanceID FileObjectIDMap::FileAndLocalToInstanceID(FileObjectKey key) {
    if (key.serializedFileIndex < 0) return 0;
    if (key.serializedFileIndex == m_Block.file) {
        if (key.localID > 0 && key.localID <= (m_Block.last - m_Block.base) / 2) return m_Block.base + 2 * key.localID;
        ++m_Block.outside; // IDs outside the block may belong to other objects
        return 0;
    }
    if (size_t(key.serializedFileIndex) >= m_IDs.size()) m_IDs.resize(size_t(key.serializedFileIndex) + 1);
    auto [entry, isNew] = m_IDs[size_t(key.serializedFileIndex)].try_emplace(key.localID, m_LastID + 2);
    if (isNew) m_Keys.emplace_hint(m_Keys.end(), m_LastID += 2, key);
    return entry->second;
}

std::vector<InstanceID> FileObjectIDMap::GetInstanceIDs(int32_t file) const {
    std::vector<InstanceID> ids;
    if (file < 0 || size_t(file) >= m_IDs.size()) return ids;
    const auto& entries = m_IDs[size_t(file)];
    TempVector<std::pair<int32_t, InstanceID>> sorted(entries.begin(), entries.end());
    std::sort(sorted.begin(), sorted.end());
    ids.reserve(sorted.size());
    for (auto [localID, id] : sorted) ids.push_back(id);
    return ids;
}

void FileObjectIDMap::RemoveFile(int32_t file) {
    for (InstanceID id : GetInstanceIDs(file)) RemoveInstanceID(id);
}

void FileObjectIDMap::RemoveInstanceID(InstanceID id) {
    auto found = m_Keys.find(id);
    if (found == m_Keys.end()) return;
    m_IDs[size_t(found->second.serializedFileIndex)].erase(found->second.localID);
    m_Keys.erase(found);
}

void FileObjectIDMap::Reserve(int32_t file, size_t count) {
    if (size_t(file) >= m_IDs.size()) m_IDs.resize(size_t(file) + 1);
    m_IDs[size_t(file)].reserve(count);
}

void FileObjectIDMap::SkipTo(InstanceID last) { m_LastID = std::max(m_LastID, last); }

bool FileObjectIDMap::ReserveBlock(int32_t file, int32_t highestLocalID) {
    const int64_t base = m_LastID + 2, last = base + 2 * int64_t(std::max(highestLocalID, 0));
    if (last > INT32_MAX / 2) return false; // the upper half is kept for objects outside of blocks
    m_Block = {file, InstanceID(base), InstanceID(last)};
    m_LastID = InstanceID(last);
    return true;
}

int FileObjectIDMap::CancelBlock() { return std::exchange(m_Block, {}).outside; }
