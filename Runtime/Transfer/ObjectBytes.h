#pragma once
#include "Runtime/Core/Report.h"
#include "Runtime/Transfer/MemoryCache.h"

/// An object's stored form in memory. References are stored as instance IDs.
template <class Object> void WriteObjectToVector(Object& object, SerializedBytes& bytes, uint32_t transferFlags = 0) {
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache, transferFlags);
    object.TransferBinaryWrite(transfer);
    if (!transfer.FinishWriting()) ReportError("Error while writing serialized data.");
}

template <class Object>
void ReadObjectFromVector(Object& object, std::span<const uint8_t> bytes, uint32_t transferFlags = 0) {
    MemoryCacheReader cache(bytes);
    StreamReadTransfer transfer(cache, 0, bytes.size(), transferFlags);
    object.TransferBinaryRead(transfer);
    if (transfer.IsOutOfBounds()) ReportError("Error while reading serialized data.");
}
