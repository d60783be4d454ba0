#include "Runtime/Core/Memory/TLSAllocator.h"
#include "Runtime/Core/Memory/MemoryManager.h"
#include "Runtime/Core/Report.h"

TLSAllocator::TLSAllocator(const char* name) : BaseAllocator(name) {
    static int s_Instances;
    if (s_Instances++) ReportError("Only one instance of the TLS allocator is allowed because of TLS implementation");
}

void TLSAllocator::ThreadInitialize(BaseAllocator* allocator) {
    StackAllocator* stack = static_cast<StackAllocator*>(allocator);
    TempStack::s_Current = stack;
    for (auto& place : m_Stacks) {
        StackAllocator* empty = nullptr;
        if (place.compare_exchange_strong(empty, stack)) return;
    }
}

void TLSAllocator::ThreadCleanup() {
    StackAllocator* stack = GetStack();
    if (!stack) return;
    TempStack::s_Current = nullptr;
    for (auto& place : m_Stacks) {
        StackAllocator* mine = stack;
        if (place.compare_exchange_strong(mine, nullptr)) break;
    }
    stack->~StackAllocator();
    GetMemoryManager().Deallocate(stack, MemLabel::Manager);
}
