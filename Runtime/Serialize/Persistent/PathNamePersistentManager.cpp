#include "Runtime/Serialize/Persistent/PathNamePersistentManager.h"
#include "Runtime/Core/Text/Compare.h"
#include <cassert>

int PathNamePersistentManager::FileIndexForPath(std::string_view path, bool create) {
    const std::string lowerCase = ToLower(path);
    if (auto found = m_Indices.find(lowerCase); found != m_Indices.end()) return found->second;
    if (!create) return -1;
    m_Paths.emplace_back(path);
    return m_Indices[lowerCase] = AddFile();
}

static std::unique_ptr<PersistentManager> s_PersistentManager;

PersistentManager& GetPersistentManager() {
    assert(ObjectLoader::installed);
    return static_cast<PersistentManager&>(*ObjectLoader::installed);
}
void CreatePathNamePersistentManager() { s_PersistentManager = std::make_unique<PathNamePersistentManager>(); }
void DeletePersistentManager() { s_PersistentManager.reset(); }
