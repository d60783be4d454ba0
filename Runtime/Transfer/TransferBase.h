#pragma once
#include <cstdint>
#include <type_traits>
#include <utility>

using InstanceID = int32_t;
namespace kinetra::memory {
class Allocator;
}

enum TransferFlags : uint32_t {
    kReferencesByFile = 0x1,          // references are stored as (file, place in it), not as instance IDs
    kReadFromFile = 0x100,            // the object comes from a serialized file
    kSwapBytes = 0x200,               // the data is in the other byte order
    kWithoutGameObjectLinks = 0x4000, // a copy keeps its own game object and components
    kOnLoadingThread = 0x800000,
    kBuiltinResources = 0x1000000,
};

/// Of a field, for type trees and for those who visit references. A field has its parent's too.
enum MetaFlags : uint32_t {
    kStrongReference = 0x40, // keeps what it refers to through a level load
    kIsAligned = 0x4000,     // padding to 4 bytes follows
    kHasAlignedChild = 0x8000,
    kIsLink = 0x80000000, // between objects that load as one
};

/// What each kind of transfer offers beside its own Transfer(value, name, metaFlags, typeName). Names may be made on
/// the spot; the type name is given where files call the type something else.
///
/// A new kind is a class with the operations of StreamWriteTransfer; nothing described changes for it.
template <class Kind> class TransferBase {
public:
    uint32_t flags = 0;                              // TransferFlags
    kinetra::memory::Allocator* allocator = nullptr; // where what lies behind an OffsetPtr gets its memory

    static constexpr bool IsReading() { return Kind::kIsReading; }
    static constexpr bool IsWriting() { return Kind::kIsWriting; }

    /// A field that is stored in another form than it is kept in, that lies behind functions, or that is passed over:
    ///     transfer.TransferProperty("m_Size", [&] { return float(m_Size); }, [&](float size) { m_Size = int(size); });
    /// Only reading, and replacing a reference, calls the second function.
    template <class Get, class Set>
    void TransferProperty(const char* name, Get get, Set set, uint32_t metaFlags = 0, const char* typeName = nullptr) {
        Kind& kind = static_cast<Kind&>(*this);
        using Value = std::decay_t<decltype(get())>;
        if constexpr (Kind::kIsReading) {
            Value value{};
            kind.Transfer(value, name, metaFlags, typeName);
            set(std::move(value));
        } else {
            Value value = get();
            if (kind.TransferTemporary(value, name, metaFlags, typeName)) set(std::move(value));
        }
    }

    /// Bytes without a description of their own. Whoever keeps them elsewhere than in a vector calls the two halves.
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
