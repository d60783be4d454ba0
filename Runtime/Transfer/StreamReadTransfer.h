#pragma once
#include "Runtime/Transfer/BlockStreamReader.h"
#include "Runtime/Transfer/FileReferences.h"
#include "Runtime/Transfer/StoredForms.h"
#include "Runtime/Transfer/TransferBase.h"
#include <vector>

/// Reads what StreamWriteTransfer wrote. Counts are checked against the bytes left before memory is taken for them, so
/// a damaged file costs an error report and nothing else.
class StreamReadTransfer : public TransferBase<StreamReadTransfer>, public BlockStreamReader {
public:
    static constexpr bool kIsReading = true, kIsWriting = false;
    StreamReadTransfer(CacheReaderBase& cache, uint64_t position, uint64_t size, uint32_t transferFlags = 0,
                       FileReferences* references = nullptr)
        : m_References(references) {
        flags = references ? transferFlags | kReferencesByFile : transferFlags & ~kReferencesByFile;
        BeginReading(cache, position, size);
    }

    template <class V> void Transfer(V&& value, const char*, uint32_t = 0, const char* = nullptr) {
        StoredForm<std::remove_reference_t<V>>::Transfer(value, *this);
    }
    template <class V> void TransferLeaf(V& value) { ReadValue(value); }
    template <class C> void TransferArray(C& container, uint32_t) {
        using T = typename C::value_type;
        if constexpr (KeyedContainer<C>) {
            container.clear();
            for (size_t count = ReadCount(1); count && !IsOutOfBounds(); --count) {
                typename LooseElement<T>::Type element{};
                Transfer(element, "data");
                container.insert(std::move(element));
            }
        } else if constexpr (!GrowingContainer<C>) {
            ReadFixedList(container);
        } else if constexpr (kIsBulkArray<C>) {
            if (GetActiveResourceImage()) [[unlikely]]
                ReadFromResourceImage(container);
            else
                ReadElements(container, ReadCount(sizeof(T)));
        } else {
            size_t count = ReadCount(1);
            container.clear();
            const size_t likely = GetBytesLeft() / sizeof(T) + 1; // a false count must not take much memory
            container.reserve(count < likely ? count : likely);
            for (; count && !IsOutOfBounds(); --count) Transfer(container.emplace_back(), "data");
        }
    }
    bool TransferReference(InstanceID& id) {
        int32_t words[2];
        Read(words, 8);
        id = m_References ? m_References->FileAndPathIDToInstanceID(words[0], words[1]) : words[0];
        return true;
    }
    void TransferTypelessBlobSize(uint32_t& size, const char*, uint32_t = 0) { size = uint32_t(ReadCount(1)); }
    void TransferTypelessBlobBytes(uint32_t size, void* bytes) { // null skips them
        if (bytes)
            Read(bytes, size);
        else
            Skip(size);
        Align();
    }
    template <class C> void ReadElements(C& container, size_t count) { // needs kIsBulkArray<C>
        constexpr size_t kPart = (256 << 10) / sizeof(typename C::value_type);
        container.reserve(count);
        size_t done = 0;
        do { // by parts, since new memory is cleared first: each is still in the processor's cache when it is filled
            size_t end = container.size() > done + kPart ? container.size() : done + kPart;
            if (end > count) end = count;
            container.resize(end);
            Read(container.data() + done, (end - done) * sizeof(typename C::value_type));
            done = end;
        } while (done < count);
    }
    void SetVersion(int) {}
    void AddMetaFlags(uint32_t) {}

    /// Counts of the CountedArrays in the structures that are being read: those that share a variable must be equal.
    struct SeenCount {
        const uint32_t* variable;
        size_t stored;
    };
    std::vector<SeenCount> seenCounts;

private:
    template <class C> void ReadFixedList(C& list) {
        size_t count = ReadCount(1), kept = count < list.size() ? count : list.size();
        count -= kept;
        if constexpr (kIsBulkArray<C>)
            Read(list.data(), kept * sizeof(typename C::value_type));
        else
            for (auto element = list.begin(); kept; ++element, --kept) Transfer(*element, "data");
        for (typename C::value_type surplus{}; count && !IsOutOfBounds(); --count) Transfer(surplus, "data");
    }
    template <class C> void ReadFromResourceImage(C& container) {
        size_t count;
        const void* bytes = ReadResourceImageArray(sizeof(typename C::value_type), count);
        container.resize(count);
        if (count) memcpy(container.data(), bytes, count * sizeof(typename C::value_type));
    }

    FileReferences* m_References;
};
