#pragma once
#include "Platform/Physics/Cooking.h"
#include "Runtime/Core/Memory.h"

/// Carries a cooked mesh from the thread that cooks it to the one that creates it. It can be read once.
class MemoryStream final : public PhysicsKit::Stream {
public:
    bool ReadBuffer(void* destination, size_t size) override;
    void StoreBuffer(const void* source, size_t size) override;

private:
    Vector<uint8_t, MemLabel::File> m_Bytes;
    size_t m_ReadPosition = 0;
};
