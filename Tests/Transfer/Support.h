/*
 * Writes a value through the transfer streams into bytes and reads it back into a new one. Both
 * directions also check that the stream finished properly.
 */
#pragma once
#include "Runtime/Transfer/MemoryCache.h"
#include "Runtime/Transfer/TypeTree.h"
#include "Runtime/Transfer/TypeTreeBuildTransfer.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

template <class T> SerializedBytes Store(T& value) {
    SerializedBytes bytes;
    MemoryCacheWriter cache(bytes);
    StreamWriteTransfer transfer(cache);
    transfer.Transfer(value, "value");
    EXPECT_TRUE(transfer.FinishWriting());
    return bytes;
}
/* A named parameter is an lvalue, for which the overload above is more specialized, so this call
   doesn't recurse. */
inline SerializedBytes Store(auto&& value) { return Store(value); }

template <class T> T Restore(std::span<const uint8_t> bytes, size_t blockSize = 256) {
    T value{};
    MemoryCacheReader cache(bytes, blockSize);
    StreamReadTransfer transfer(cache, 0, bytes.size());
    transfer.Transfer(value, "value");
    EXPECT_EQ(transfer.FinishReading(), bytes.size());
    return value;
}
