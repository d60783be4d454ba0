#pragma once
#include "Platform/Physics/Sdk.h"

// The engine's services for the physics kit: memory and reports. Any thread may use them.

class NovodexAllocator final : public PhysicsKit::Allocator {
public:
    void* Allocate(size_t size) override;
    void Free(void* memory) override;
};

class ErrorStream final : public PhysicsKit::OutputStream {
public:
    void Report(Code code, const char* message, const char* file, int line) override;
};
