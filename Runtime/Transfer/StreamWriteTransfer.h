#pragma once
#include "Runtime/Transfer/BlockStreamWriter.h"
#include "Runtime/Transfer/FileReferences.h"
#include "Runtime/Transfer/StoredForms.h"
#include "Runtime/Transfer/TransferBase.h"

/// Writes the values one after another, without names or lengths around them.
class StreamWriteTransfer : public TransferBase<StreamWriteTransfer>, public BlockStreamWriter {
public:
    static constexpr bool kIsReading = false, kIsWriting = true;
    explicit StreamWriteTransfer(CacheWriterBase& cache, uint32_t transferFlags = 0,
                                 FileReferences* references = nullptr)
        : m_References(references) {
        flags = references ? transferFlags | kReferencesByFile : transferFlags & ~kReferencesByFile;
        BeginWriting(cache);
    }
    int buildTarget = kNativeBuildTarget;

    template <class V> void Transfer(V&& value, const char*, uint32_t = 0, const char* = nullptr) {
        StoredForm<std::remove_reference_t<V>>::Transfer(value, *this);
    }
    template <class V> void TransferLeaf(const V& value) { Write(&value, sizeof value); }
    template <class C> void TransferArray(C& container, uint32_t) {
        int32_t count = int32_t(container.size());
        Write(&count, 4);
        if constexpr (kIsBulkArray<C>)
            Write(container.data(), container.size() * sizeof(typename C::value_type));
        else
            for (auto& element : container)
                Transfer(const_cast<std::remove_cvref_t<decltype(element)>&>(element), "data");
    }
    bool TransferReference(InstanceID& id) {
        int32_t words[2] = {id, 0};
        if (m_References) m_References->InstanceIDToFileAndPathID(id, words[0], words[1]);
        Write(words, 8);
        return false;
    }
    void TransferTypelessBlobSize(uint32_t& size, const char*, uint32_t = 0) { Write(&size, 4); }
    void TransferTypelessBlobBytes(uint32_t size, const void* bytes) {
        Write(bytes, size);
        Align();
    }
    void SetVersion(int) {}
    void AddMetaFlags(uint32_t) {}

private:
    FileReferences* m_References;
};
