#pragma once
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/Object.h"

/// The only object of its class, with settings from a file. Other code finds it through its slot (ManagerSlots.h).
class GameManager : public Object {
    ENGINE_CLASS(GameManager, Object, 9)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Manager;
    virtual void FrameUpdateHook() {}     // called on the network's managers, every frame after Update
    virtual void ApplicationQuitHook() {} // called on the network's managers

protected:
    ~GameManager() override; // leaves its slot
};

/// A manager of the whole game, read from the main data file before the first level.
class GlobalGameManager : public GameManager {
    ENGINE_CLASS(GlobalGameManager, GameManager, 6)
};

/// A manager of one level: each level brings its own.
class LevelGameManager : public GameManager {
    ENGINE_CLASS(LevelGameManager, GameManager, 3)
};
