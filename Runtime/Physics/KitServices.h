#pragma once
#include "Platform/Physics/Sdk.h"

// What the engine gives the physics kit. Both only forward to services that any thread may use.

class NovodexAllocator final : public PhysicsKit::Allocator {
public:
    void* Allocate(size_t size) override;
    void Free(void* memory) override;
};

class ErrorStream final : public PhysicsKit::OutputStream {
public:
    void Report(Code code, const char* message, const char* file, int line) override;
};
