#pragma once
#include "Runtime/Kinetra/Blobs/Allocators.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include <utility>

namespace kinetra {

/// The constant of an asset (clip, controller, avatar) with the arena that holds it. An asset transfers it, and checks
/// it once after loading:
///     m_Avatar.Transfer(transfer, "m_AvatarSize", "m_Avatar");
///     ...
///     if (const char* fault = FindFault(*m_Avatar)) { report it; m_Avatar.Release(); }
template <class T> class OwnedConstant {
public:
    uint32_t byteSize = 0; // stored with the asset: how much to reserve before reading

    OwnedConstant() = default;
    OwnedConstant(OwnedConstant&& other) noexcept { *this = std::move(other); }
    OwnedConstant& operator=(OwnedConstant&& other) noexcept {
        byteSize = other.byteSize;
        m_Storage = std::move(other.m_Storage);
        m_Constant = std::exchange(other.m_Constant, nullptr);
        return *this;
    }

    T* Get() const { return m_Constant; } // null until it is created, read or written
    T* operator->() const { return m_Constant; }
    T& operator*() const { return *m_Constant; }
    explicit operator bool() const { return m_Constant; }
    Allocator& GetAllocator() { return m_Storage; }

    T* Create() { return m_Constant = New<T>(m_Storage); } // default-constructed; null when out of memory
    void Release() {
        m_Constant = nullptr;
        m_Storage.Release();
        byteSize = 0;
    }

    /// Transfers two fields: the size, then the constant. An existing constant is read in place; its old arrays stay in
    /// the arena.
    template <class Kind> void Transfer(Kind& transfer, const char* sizeName, const char* name) {
        transfer.Transfer(byteSize, sizeName);
        if constexpr (Kind::kIsReading) {
            const uint64_t bytesLeft = transfer.GetBytesLeft();
            if (!m_Constant) m_Storage.Reserve(byteSize < bytesLeft ? byteSize : bytesLeft);
        }
        if (!m_Constant && (Kind::kIsReading || Kind::kIsWriting)) Create();

        Allocator* const outer = std::exchange(transfer.allocator, &m_Storage);
        if (m_Constant) {
            transfer.Transfer(*m_Constant, name);
        } else {
            T missing;
            transfer.TransferTemporary(missing, name, kNoMetaFlags, nullptr);
        }
        transfer.allocator = outer;
    }

private:
    memory::ChainedAllocator m_Storage;
    T* m_Constant = nullptr;
};

} // namespace kinetra
