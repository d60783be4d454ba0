/*
 * Appends values to a buffer in the order of the calls, which can be chained. Single values are
 * copied as they lie in memory, without padding after them.
 */
#pragma once
#include "Runtime/Objects/Object.h"
#include "Runtime/Transfer/MemoryCache.h"
#include <cstring>

/// Writes the stored form of an object, field by field.
struct StoredBytes {
    SerializedBytes bytes;

    template <class T> StoredBytes& Add(T value) {
        const auto* first = reinterpret_cast<const uint8_t*>(&value);
        bytes.insert(bytes.end(), first, first + sizeof value);
        return *this;
    }
    StoredBytes& Add(const char* text) { return Add(std::span(reinterpret_cast<const uint8_t*>(text), strlen(text))); }
    StoredBytes& Add(std::span<const uint8_t> data) {
        Add(int(data.size()));
        bytes.insert(bytes.end(), data.begin(), data.end());
        // Rounds up to a multiple of 4: a length and 5 bytes of data make 9, which becomes 12.
        bytes.resize((bytes.size() + 3) & ~size_t(3));
        return *this;
    }
    StoredBytes& AddReference(const Object* object) { return Add(object ? object->GetInstanceID() : 0).Add(0); }
};
