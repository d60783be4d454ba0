#pragma once
#include "Runtime/Core/Memory.h"

/// How a class describes its stored form: once, for every use, in its .cpp file.
///
///     template <class Kind> void Light::Transfer(Kind& transfer) {
///         Super::Transfer(transfer);
///         transfer.SetVersion(3);
///         transfer.Transfer(m_Range, "m_Range");
///         if (transfer.IsReading()) m_Range = std::max(m_Range, 0.f);
///         transfer.Transfer(m_DrawHalo, "m_DrawHalo");
///         transfer.Align(); // after bytes and shorts that don't fill 4 bytes
///     }
///     IMPLEMENT_TRANSFER(Light)
///
/// The order of the calls is the order in the file. A structure does the same with a public Transfer and a kTypeName.
/// References are passed on here, never followed: the object is half read, perhaps on a loading thread.
/// A new kind of transfer is one class with the operations of StreamWriteTransfer; nothing described changes for it.

enum TransferFlags : uint32_t { kReferencesByFile = 1, kWithoutGameObjectLinks = 0x4000, kOnLoadingThread = 0x800000 };
enum MetaFlags : uint32_t {
    kStrongReference = 0x40,
    kIsAligned = 0x4000,
    kHasAlignedChild = 0x8000,
    kIsLink = 0x80000000
};

template <class V> struct StoredForm; // of leaves, strings, containers, structures: StoredForms.h

template <class Kind> class TransferBase {
public:
    uint32_t flags = 0; // TransferFlags

    static constexpr bool IsReading() { return Kind::kIsReading; }
    static constexpr bool IsWriting() { return Kind::kIsWriting; }

    /// Names may be made on the spot. The type name is given where files call the type something else.
    template <class V>
    void Transfer(V& value, const char* name, uint32_t metaFlags = 0, const char* typeName = StoredForm<V>::kTypeName) {
        Kind& kind = static_cast<Kind&>(*this);
        kind.BeginField(name, typeName, &value, metaFlags);
        StoredForm<V>::Transfer(value, kind);
        kind.EndField();
    }

    /// A field that is stored in another form than it is kept in, or that lies behind functions:
    ///     transfer.TransferProperty("m_Size", [&] { return float(m_Size); }, [&](float size) { m_Size = int(size); });
    template <class Get, class Set> void TransferProperty(const char* name, Get get, Set set, uint32_t metaFlags = 0) {
        Kind& kind = static_cast<Kind&>(*this);
        auto value = get();
        auto before = kind.BeginTemporary();
        Transfer(value, name, metaFlags);
        if (kind.EndTemporary(before)) set(value);
    }
};

#include "Runtime/Transfer/StoredForms.h"
#include "Runtime/Transfer/TransferKinds.h"
