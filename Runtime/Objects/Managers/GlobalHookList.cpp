#include "Runtime/Objects/Managers/GlobalHookList.h"
#include <algorithm>

GlobalHookList& GetGlobalHookList(GlobalHook hook) {
    static GlobalHookList lists[int(GlobalHook::Count)];
    return lists[int(hook)];
}

void GlobalHookList::Register(Function function) { m_Functions.push_back(function); }
void GlobalHookList::Unregister(Function function) { std::erase(m_Functions, function); }
void GlobalHookList::InvokeAll() {
    for (Function function : Vector<Function>(m_Functions))
        if (std::find(m_Functions.begin(), m_Functions.end(), function) != m_Functions.end()) function();
}
