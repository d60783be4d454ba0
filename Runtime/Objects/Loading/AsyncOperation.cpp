#include "Runtime/Objects/Loading/AsyncOperation.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include <utility>

void AsyncOperation::SetCompletionCallback(CompletionCallback callback, Object* target, void* userData,
                                           CleanupCallback cleanup) {
    m_CompletionCallback = callback;
    m_CleanupCallback = cleanup;
    m_UserData = userData;
    m_Target = target ? target->GetInstanceID() : 0;
}

void AsyncOperation::InvokeCompletionCallbacks() {
    CompletionCallback callback = std::exchange(m_CompletionCallback, nullptr);
    if (!callback) return;
    CleanupCallback cleanup = m_CleanupCallback; // the first callback may set new ones
    void* userData = m_UserData;
    if (Object* target = InstanceIDMap::Find(m_Target)) callback(target, userData);
    if (cleanup) cleanup(userData);
}

void AsyncOperation::CleanupCompletionCallback() {
    if (std::exchange(m_CompletionCallback, nullptr) && m_CleanupCallback) m_CleanupCallback(m_UserData);
}
