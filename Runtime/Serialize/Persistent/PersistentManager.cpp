#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include "Runtime/Core/Files/Files.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Compare.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Serialize/Persistent/PersistentFile.h"
#include <cassert>

PersistentManager::PersistentManager() { installed = this; }

PersistentManager::~PersistentManager() {
    for (const PendingSet& set : m_Pending)
        for (Object* object : set.objects) DeleteObjectUnlocked(*object);
}

// ---- files

static bool IsBuiltinResourceFile(std::string_view path) {
    for (const char* builtin :
         {"library/ulmar default resources", "library/ulmar_web_old", "library/ulmar editor resources"})
        if (StrICmp(path, builtin) == 0) return true;
    return false;
}
static uint32_t OptionsForPath(std::string_view path) { return IsBuiltinResourceFile(path) ? kBuiltinResources : 0; }

int PersistentManager::AddFile() {
    m_Files.push_back(std::make_unique<PersistentFile>(*this, m_IDs, int(m_Files.size())));
    return int(m_Files.size()) - 1;
}

PersistentFile* PersistentManager::FindFile(std::string_view path) {
    const int index = FileIndexForPath(path, false);
    return index < 0 ? nullptr : m_Files[size_t(index)].get();
}

PersistentFile* PersistentManager::OpenFileIndex(int index) {
    assert(m_Mutex.IsHeldHere());
    PersistentFile& file = *m_Files[size_t(index)];
    if (!file.Get())
        if (const std::string& path = PathForFileIndex(index); !path.empty())
            file.Open(RedirectPath(path), OptionsForPath(path));
    return file.Get() ? &file : nullptr;
}

void PersistentManager::SetPathRedirect(std::string_view path, std::string_view redirected) {
    if (redirected.empty())
        m_Redirects.erase(ToLower(path));
    else
        m_Redirects[ToLower(path)] = redirected;
}

std::string PersistentManager::RedirectPath(std::string_view path) const {
    auto found = m_Redirects.find(ToLower(path));
    return found == m_Redirects.end() ? MakeAbsolutePath(path) : found->second;
}

SerializedFile* PersistentManager::OpenFileForPath(std::string_view path) {
    PersistentFile* file = OpenFileIndex(FileIndexForPath(path, true));
    return file ? file->Get() : nullptr;
}

bool PersistentManager::LoadFileFromMemory(std::string_view path, const uint8_t* const* blocks, uint64_t baseOffset,
                                           uint64_t length) {
    AutoLock lock(m_Mutex);
    const int index = FileIndexForPath(path, true);
    return m_Files[size_t(index)]->OpenMemory(PathForFileIndex(index), blocks, baseOffset, length,
                                              OptionsForPath(path));
}

bool PersistentManager::IsFileOpen(std::string_view path) {
    AutoLock lock(m_Mutex);
    PersistentFile* file = FindFile(path);
    return file && file->Get();
}

bool PersistentManager::IsReading() {
    AutoLock lock(m_Mutex);
    return m_ReadDepth != 0;
}

bool PersistentManager::IsMemoryFile(std::string_view path) {
    AutoLock lock(m_Mutex);
    PersistentFile* file = FindFile(path);
    return file && file->Get() && file->Get()->IsOpenedFromMemory();
}

void PersistentManager::UnloadFile(std::string_view path) {
    AutoLock lock(m_Mutex);
    if (PersistentFile* file = FindFile(path)) file->Close();
}

void PersistentManager::UnloadUnusedFiles() {
    AutoLock lock(m_Mutex);
    if (m_ReadDepth) return; // called by a script's constructor while its file is being read
    int closed = 0, open = 0;
    for (auto& file : m_Files) {
        if (!file->Get()) continue; // Close would forget that a file can't be read
        if (file->Get()->IsOpenedFromMemory()) {
            ++open;
            continue;
        }
        ++closed;
        file->Close();
    }
    PrintToConsole("Unloading %d Unused Serialized files (Serialized files now loaded: %d / Dirty serialized files: "
                   "%d)\n",
                   closed, open, 0);
}

// ---- objects of a file

InstanceID PersistentManager::InstanceIDForLocal(std::string_view path, int32_t localID) {
    AutoLock lock(m_Mutex);
    return m_IDs.FileAndLocalToInstanceID({FileIndexForPath(path, true), localID});
}

ClassID PersistentManager::ClassIDForLocal(std::string_view path, int32_t localID) {
    AutoLock lock(m_Mutex);
    SerializedFile* file = OpenFileForPath(path);
    return file && file->IsAvailable(localID) ? file->GetClassID(localID) : -1;
}

std::vector<ObjectLoader::StoredObject> PersistentManager::ListObjects(const char* path) {
    AutoLock lock(m_Mutex);
    std::vector<StoredObject> objects;
    if (SerializedFile* file = OpenFileForPath(path))
        for (int32_t localID : file->GetAllFileIDs())
            objects.push_back({InstanceIDForLocal(path, localID), file->GetClassID(localID)});
    return objects;
}

std::vector<InstanceID> PersistentManager::GetInstanceIDsOfFile(std::string_view path) {
    AutoLock lock(m_Mutex);
    return m_IDs.GetInstanceIDs(FileIndexForPath(path, false));
}

std::vector<InstanceID> PersistentManager::CollectLoadedObjectsOfFile(std::string_view path) {
    std::vector<InstanceID> ids = GetInstanceIDsOfFile(path);
    std::erase_if(ids, [](InstanceID id) { return !InstanceIDMap::Find(id); });
    return ids;
}

void PersistentManager::ForgetFileInstanceIDs(std::string_view path) {
    AutoLock lock(m_Mutex);
    m_IDs.RemoveFile(FileIndexForPath(path, false));
}

void PersistentManager::ReserveInstanceIDRanges() {
    AutoLock lock(m_Mutex);
    constexpr InstanceID kLastIDOfManagers = 10000;
    m_IDs.SkipTo(kLastIDOfManagers);
}

bool PersistentManager::CanLoad(InstanceID id) {
    AutoLock lock(m_Mutex);
    if (FindThreadLoadedObject(id)) return true;
    FileObjectKey key;
    PersistentFile* file = m_IDs.InstanceIDToFileAndLocal(id, key) ? OpenFileIndex(key.serializedFileIndex) : nullptr;
    if (!file || !file->Get()->IsAvailable(key.localID)) return false;
    const ClassInfo* info = ClassRegistry::FindClassInfo(file->Get()->GetClassID(key.localID));
    return info && info->construct;
}

std::string PersistentManager::GetPathOfObject(InstanceID id) {
    AutoLock lock(m_Mutex);
    FileObjectKey key;
    return m_IDs.InstanceIDToFileAndLocal(id, key) ? PathForFileIndex(key.serializedFileIndex) : "";
}

void PersistentManager::DetachObjectFromFile(InstanceID id, bool isDestroyed) {
    Object* object = InstanceIDMap::Find(id);
    if (object && !object->IsPersistent()) return;
    AutoLock lock(m_Mutex);
    FileObjectKey key;
    if (isDestroyed && m_IDs.InstanceIDToFileAndLocal(id, key))
        if (PersistentFile* file = OpenFileIndex(key.serializedFileIndex))
            file->Get()->MarkObjectDestroyed(key.localID);
    m_IDs.RemoveInstanceID(id);
    if (object) object->MarkPersistent(false);
}

bool PersistentManager::ReloadFromDisk(Object& object) {
    AutoLock lock(m_Mutex);
    const InstanceID id = object.GetInstanceID();
    FileObjectKey key;
    if (!m_IDs.InstanceIDToFileAndLocal(id, key)) {
        ReportErrorAbout(id, "Trying to reload asset from disk that is not stored on disk");
        return false;
    }
    PersistentFile* file = OpenFileIndex(key.serializedFileIndex);
    if (!file || !file->Get()->ReadObjectData(key.localID, id, true, 0, *file, &object)) {
        ReportErrorAbout(id, "Trying to reload asset but can't find object on disk");
        return false;
    }
    object.AwakeAfterLoad(kAwakeFromFile);
    return true;
}
