#include "Runtime/Core/Memory/ThreadMemory.h"
#include "Runtime/Core/Memory/PoolSpace.h"
#include <new>
#include <pthread.h>

constinit thread_local ThreadMemory* ThreadMemory::s_Current = nullptr;
constinit std::atomic<ThreadMemory*> ThreadMemory::s_First = nullptr;

/// A thread that ends leaves its memory, free blocks and counts included, to the next one that begins.
ThreadMemory& ThreadMemory::Take() {
    static const pthread_key_t atThreadEnd = [] {
        pthread_key_t key;
        pthread_key_create(&key, [](void* memory) {
            s_Current = nullptr;
            static_cast<ThreadMemory*>(memory)->m_IsTaken = false;
        });
        return key;
    }();
    for (ThreadMemory* memory = s_First; memory && !s_Current; memory = memory->m_Next)
        if (!memory->m_IsTaken.exchange(true)) s_Current = memory;
    if (!s_Current) {
        void* memory = PoolSpace::Take(sizeof(ThreadMemory));
        if (!memory) abort(); // too little memory even to start a thread
        s_Current = new (memory) ThreadMemory;
        s_Current->m_Next = s_First;
        while (!s_First.compare_exchange_weak(s_Current->m_Next, s_Current)) {}
    }
    pthread_setspecific(atThreadEnd, s_Current);
    return *s_Current;
}
