#pragma once
#include "Runtime/Transfer/MemoryCache.h"

/// Tries a stored file cut short at every byte, and with every byte changed in three ways.
template <class Try> void ForEachDamage(const SerializedBytes& good, Try tryBytes) {
    for (size_t i = 0; i < good.size(); ++i) {
        tryBytes(good.data(), i);
        for (uint8_t mask : {1, 0x80, 0xff}) {
            SerializedBytes damaged = good;
            damaged[i] ^= mask;
            tryBytes(damaged.data(), damaged.size());
        }
    }
}
