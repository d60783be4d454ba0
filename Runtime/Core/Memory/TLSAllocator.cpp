#include "Runtime/Core/Memory/TLSAllocator.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Report.h"

constinit thread_local StackAllocator* TLSAllocator::s_Stack = nullptr;

TLSAllocator::TLSAllocator(const char* name) : BaseAllocator(name) {
    static int s_Instances;
    if (s_Instances++) ReportError("Only one instance of the TLS allocator is allowed because of TLS implementation");
}

void TLSAllocator::ThreadInitialize(BaseAllocator* stack) {
    s_Stack = static_cast<StackAllocator*>(stack);
    for (auto& place : m_Stacks) {
        StackAllocator* empty = nullptr;
        if (place.compare_exchange_strong(empty, s_Stack)) return;
    }
}

void TLSAllocator::ThreadCleanup() {
    if (!s_Stack) return;
    for (auto& place : m_Stacks) {
        StackAllocator* mine = s_Stack;
        if (place.compare_exchange_strong(mine, nullptr)) break;
    }
    StackAllocator* stack = std::exchange(s_Stack, nullptr);
    stack->~StackAllocator();
    GetMemoryManager().Deallocate(stack, MemLabel::Manager);
}

size_t TLSAllocator::Sum(size_t (BaseAllocator::*size)() const) const {
    size_t sum = 0;
    for (StackAllocator* stack : m_Stacks)
        if (stack) sum += (stack->*size)();
    return sum;
}
