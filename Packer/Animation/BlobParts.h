#pragma once
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Kinetra/Blobs/OwnedConstant.h"
#include "Runtime/Transfer/PackedBlobTransfer.h"
#include <algorithm>
#include <map>
#include <string>

// Allocate the parts of a constant from its arena, for the builders. Out of memory, they throw std::bad_alloc.

template <class T> std::span<T> MakeParts(kinetra::Allocator& arena, size_t count) {
    T* first = kinetra::New<T>(arena, count);
    if (count && !first) throw std::bad_alloc();
    return {first, count};
}

template <class T> T& MakeConstant(kinetra::OwnedConstant<T>& owned) {
    if (!owned.Create()) throw std::bad_alloc();
    return *owned;
}

/// The last step of a builder: measures how much memory a reader should reserve for the constant.
template <class T> void MeasureConstant(kinetra::OwnedConstant<T>& owned) {
    SerializedBytes blob;
    PackedBlobTransfer(blob).Transfer(*owned, "Base");
    owned.byteSize = uint32_t(blob.size());
}

template <class T> T& MakePart(OffsetPtr<T>& pointer, kinetra::Allocator& arena) {
    pointer = MakeParts<T>(arena, 1).data();
    return *pointer;
}

template <class T>
std::span<T> MakeArray(uint32_t& count, OffsetPtr<T>& first, size_t size, kinetra::Allocator& arena) {
    first = MakeParts<T>(arena, size).data();
    count = uint32_t(size);
    return kinetra::Elements(first, count);
}

template <class T> std::span<T> MakeArray(kinetra::BlobArray<T>& array, size_t size, kinetra::Allocator& arena) {
    return MakeArray(array.count, array.first, size, arena);
}

template <class T, class Range>
void CopyArray(kinetra::BlobArray<T>& array, const Range& from, kinetra::Allocator& arena) {
    std::ranges::copy(from, MakeArray(array, std::size(from), arena).begin());
}

/// Hashes a name, and adds it to the asset's table of strings.
inline uint32_t HashAndKeep(const std::string& name, std::map<uint32_t, std::string>& names) {
    return names.emplace(CRC32Name(name), name).first->first;
}
