#pragma once
#include "Runtime/Core/Memory.h"

enum class GlobalHook : int {
    LevelWasLoaded = 0,
    ScriptClassesChanged = 1,
    LevelUnloaded = 2, // the old objects are destroyed, their assets not yet unloaded
    GraphicsInitialized = 5,
    Count = 7
};

/// Functions to call at one point of the engine's life. InvokeAll allows them to register and unregister functions.
class GlobalHookList {
public:
    using Function = void (*)();
    void Register(Function function);
    void Unregister(Function function);
    void InvokeAll();

private:
    Vector<Function> m_Functions;
};
GlobalHookList& GetGlobalHookList(GlobalHook hook);
