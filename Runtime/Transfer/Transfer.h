#pragma once
#include "Runtime/Transfer/PointerRemapTransfer.h"
#include "Runtime/Transfer/StoredForms.h"
#include "Runtime/Transfer/StreamReadTransfer.h"
#include "Runtime/Transfer/StreamWriteTransfer.h"
#include "Runtime/Transfer/TypeTreeBuildTransfer.h"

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
///
/// StoredForms.h has the types that a field can have, TransferBase.h the other operations of a transfer.
#define IMPLEMENT_TRANSFER(Self)                                                                                       \
    void Self::TransferBinaryWrite(StreamWriteTransfer& transfer) { Transfer(transfer); }                              \
    void Self::TransferBinaryRead(StreamReadTransfer& transfer) { Transfer(transfer); }                                \
    void Self::TransferReferences(PointerRemapTransfer& transfer) { Transfer(transfer); }                              \
    void Self::TransferTypeTree(TypeTreeBuildTransfer& transfer) { Transfer(transfer); }                               \
    template void Self::Transfer(StreamWriteTransfer&);                                                                \
    template void Self::Transfer(StreamReadTransfer&);                                                                 \
    template void Self::Transfer(PointerRemapTransfer&);                                                               \
    template void Self::Transfer(TypeTreeBuildTransfer&);
