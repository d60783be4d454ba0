#pragma once
#include "Runtime/Core/MetaFlags.h"
#include <cstdint>
#include <type_traits>
#include <utility>

using InstanceID = int32_t;
namespace kinetra::memory {
class Allocator;
}

/// Transfer flags. They hold for a whole transfer.
constexpr uint32_t kReferencesByFile = 0x1;          // references are stored as (file ID, path ID), not as instance IDs
constexpr uint32_t kReadFromFile = 0x100;            // the object comes from a serialized file
constexpr uint32_t kSwapBytes = 0x200;               // for a platform with the other byte order
constexpr uint32_t kWithoutGameObjectLinks = 0x4000; // for copying fields into an existing object
constexpr uint32_t kOnLoadingThread = 0x800000;
constexpr uint32_t kBuiltinResources = 0x1000000; // the file comes with the player

/// What each kind of transfer offers beside its own Transfer(value, name, metaFlags, typeName). Names may be temporary
/// texts; the type name is given where files call the type something else.
///
/// A new kind is a class with the operations of StreamWriteTransfer; the classes' descriptions stay as they are.
template <class Kind> class TransferBase {
public:
    uint32_t flags = 0;                              // the transfer flags above
    kinetra::memory::Allocator* allocator = nullptr; // for targets of OffsetPtrs

    static constexpr bool IsReading() { return Kind::kIsReading; }
    static constexpr bool IsWriting() { return Kind::kIsWriting; }

    /// A field whose stored form differs from the member, that is reached by functions, or that is ignored:
    ///     transfer.TransferProperty("m_Size", [&] { return float(m_Size); }, [&](float size) { m_Size = int(size); });
    /// The second function is called only by a transfer that reads or that replaces references.
    template <class Get, class Set>
    void TransferProperty(const char* name, Get get, Set set, uint32_t metaFlags = 0, const char* typeName = nullptr) {
        Kind& kind = static_cast<Kind&>(*this);
        auto value = [&] {
            if constexpr (Kind::kIsReading)
                return std::decay_t<decltype(get())>{};
            else
                return get();
        }();
        if (kind.TransferTemporary(value, name, metaFlags, typeName)) set(std::move(value));
    }

    /// Transfers a temporary, whose address is invalid afterwards. True if the transfer changed it.
    template <class V> bool TransferTemporary(V& value, const char* name, uint32_t metaFlags, const char* typeName) {
        static_cast<Kind&>(*this).Transfer(value, name, metaFlags, typeName);
        return Kind::kIsReading;
    }

    /// Bytes without a type description. Classes that don't keep them in a vector call the two halves themselves.
    template <class Bytes> void TransferTypelessBlob(Bytes& bytes, const char* name, uint32_t metaFlags = 0) {
        Kind& kind = static_cast<Kind&>(*this);
        uint32_t size = uint32_t(bytes.size());
        kind.TransferTypelessBlobSize(size, name, metaFlags);
        if constexpr (Kind::kIsReading) {
            kind.ReadElements(bytes, size);
            kind.Align();
        } else
            kind.TransferTypelessBlobBytes(size, bytes.data());
    }
};
