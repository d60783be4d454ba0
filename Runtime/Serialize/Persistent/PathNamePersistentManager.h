#pragma once
#include "Runtime/Serialize/Persistent/PersistentManager.h"

/// Names files by their path in the data folder. Capitals make no difference.
class PathNamePersistentManager final : public PersistentManager {
public:
    int FileIndexForPath(std::string_view path, bool create) override;
    const std::string& PathForFileIndex(int index) const override { return m_Paths[size_t(index)]; }

private:
    std::unordered_map<std::string, int> m_Indices; // by path in lower case
    std::vector<std::string> m_Paths;               // as they were spelled first
};
