#pragma once
#include <string>

class LoadedObjectQueue;

/// What becomes of a level's objects once they are read: the player enters them into the game. Main thread. The file is
/// closed afterwards.
class ILevelIntegration {
public:
    virtual ~ILevelIntegration() {
        if (installed == this) installed = nullptr;
    }
    static inline ILevelIntegration* installed = nullptr;

    virtual void IntegrateMainData(LoadedObjectQueue& queue) = 0; // the first level
    /// In place of the level before. The index is -1 for a level that a download brought.
    virtual void IntegrateLoadedLevel(int index, const std::string& path, LoadedObjectQueue& queue) = 0;
    virtual void IntegrateAdditiveLevel(const std::string& path, LoadedObjectQueue& queue) = 0;
};
