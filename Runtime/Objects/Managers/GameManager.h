#pragma once
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/Object.h"

/// One object of its kind, with settings from a file; everyone finds it through its slot.
class GameManager : public Object {
    ENGINE_CLASS(GameManager, Object, 9)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Manager;
    virtual void FrameUpdateHook() {}     // of the network's managers: every frame after Update
    virtual void ApplicationQuitHook() {} // of the same

protected:
    ~GameManager() override; // leaves its slot
};

/// Of the whole game: read from the main data file before the first level.
class GlobalGameManager : public GameManager {
    ENGINE_CLASS(GlobalGameManager, GameManager, 6)
};

/// Of a level: each level brings its own.
class LevelGameManager : public GameManager {
    ENGINE_CLASS(LevelGameManager, GameManager, 3)
};
