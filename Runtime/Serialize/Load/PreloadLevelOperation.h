#pragma once
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Serialize/Load/PreloadManagerOperation.h"
#include <string>

enum class LevelLoadMode : int {
    Single = 0,   // replaces the scene
    Additive = 1, // adds to the scene
    MainData = 2  // starts the game's first scene
};

/// Loads a level: first the assets that it needs, then its objects, which the main thread puts into the scene all at
/// once. An empty level path loads only the assets.
class PreloadLevelOperation final : public PreloadManagerOperation, public Labeled<MemLabel::Serialization> {
public:
    PreloadLevelOperation(std::string levelPath, std::string assetPath, int levelIndex, LevelLoadMode mode,
                          bool isSynchronous)
        : m_LevelPath(std::move(levelPath)),
          m_AssetPath(std::move(assetPath)),
          m_LevelIndex(levelIndex),
          m_Mode(mode),
          m_IsSynchronous(isSynchronous) {}

    bool IsDone() override { return m_IsDone; }
    float GetProgress() override { return m_Progress; } // 0.9 when read but not yet in the scene
    int GetPriority() override { return m_Priority; }
    void SetPriority(int priority) override { m_Priority = priority; }
    bool GetActivationAllowed() override { return m_IsActivationAllowed; }
    void SetActivationAllowed(bool allowed) override { m_IsActivationAllowed = allowed; }

    void RunOnLoadingThread() override;
    bool NeedsMainThreadStep() override { return !m_LevelPath.empty(); }
    void FinishOnMainThread() override;
    bool IsSynchronous() override { return m_IsSynchronous; }

private:
    void Finish();

    const std::string m_LevelPath, m_AssetPath;
    const int m_LevelIndex;
    const LevelLoadMode m_Mode;
    const bool m_IsSynchronous;
    std::atomic<int> m_Priority = 0;
    std::atomic<bool> m_IsActivationAllowed = true, m_IsDone = false;
    std::atomic<float> m_Progress = 0;
    LoadedObjectQueue m_Queue; // the level's objects, for the main thread
};

/// Queues an operation, and returns a reference that the caller releases. assetPath is the file of the level's shared
/// assets.
PreloadLevelOperation& CreateLevelLoadOperation(const std::string& levelPath, const std::string& assetPath,
                                                int levelIndex, LevelLoadMode mode, bool isSynchronous);
