#pragma once
#include "Runtime/Serialize/Persistent/PersistentManager.h"
#include <deque>

/// Names files by their path in the data folder. Upper and lower case make no difference.
class PathNamePersistentManager final : public PersistentManager {
public:
    int FileIndexForPath(std::string_view path, bool create) override;
    const std::string& PathForFileIndex(int index) const override { return m_Paths[size_t(index)]; }

private:
    std::unordered_map<std::string, int> m_Indices; // keys are paths in lower case
    std::deque<std::string> m_Paths;                // in their first spelling; a deque keeps their addresses
};
