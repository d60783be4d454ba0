#pragma once
// Included by Transfer.h: the kinds of transfer.
#include <cstring>
#include <memory>

template <class C> constexpr bool kIsBulkArray = [] {
    if constexpr (requires(C & c) { c.data(); })
        return StoredLeaf<typename C::value_type> && !std::is_same_v<typename C::value_type, bool>;
    else
        return false;
}();

using InstanceID = int32_t;

/// Translates references between a file's (file ID, path ID) and instance IDs. Whoever owns the files passes it.
class FileReferences {
public:
    virtual ~FileReferences() = default;
    virtual InstanceID ToInstanceID(int32_t fileID, int32_t pathID) = 0;
    virtual void ToFile(InstanceID id, int32_t& fileID, int32_t& pathID) = 0;
};

class StreamWriteTransfer : public TransferBase<StreamWriteTransfer> {
public:
    static constexpr bool kIsReading = false, kIsWriting = true;
    explicit StreamWriteTransfer(Vector<uint8_t, MemLabel::Serialization>& bytes, uint32_t transferFlags = 0,
                                 FileReferences* refs = nullptr)
        : m_Bytes(bytes),
          m_References(refs) {
        flags = transferFlags;
    }

    void BeginField(const char*, const char*, const void*, uint32_t) {}
    void EndField() {}
    void SetVersion(int) {}
    void AddMetaFlags(uint32_t) {}
    int BeginTemporary() { return 0; }
    bool EndTemporary(int) { return false; }

    template <class V> void TransferLeaf(const V& value) { Write(&value, sizeof value); }
    template <class C> void TransferArray(C& container, uint32_t) {
        int32_t count = int32_t(container.size());
        Write(&count, 4);
        if constexpr (kIsBulkArray<C>)
            Write(container.data(), container.size() * sizeof(typename C::value_type));
        else
            for (auto& element : container) Transfer(const_cast<typename C::value_type&>(element), "data");
    }
    bool TransferReference(InstanceID& id) {
        int32_t words[2] = {id, 0};
        if (flags & kReferencesByFile) m_References->ToFile(id, words[0], words[1]);
        Write(words, 8);
        return false;
    }
    void TransferTypelessBytes(Vector<uint8_t>& bytes, const char*, uint32_t = 0) {
        TransferArray(bytes, 0);
        Align();
    }
    void Align() { m_Bytes.resize((m_Bytes.size() + 3) & ~size_t(3)); }
    void Write(const void* from, size_t size) {
        const uint8_t* bytes = static_cast<const uint8_t*>(from);
        m_Bytes.insert(m_Bytes.end(), bytes, bytes + size);
    }

private:
    Vector<uint8_t, MemLabel::Serialization>& m_Bytes;
    FileReferences* m_References;
};

/// The bytes of a file, block by block. Blocks start at multiples of the block size, itself a multiple of 4.
class CacheReader {
public:
    virtual ~CacheReader() = default;
    virtual uint64_t GetFileSize() = 0;
    virtual size_t GetBlockSize() = 0;
    virtual const uint8_t* LockBlock(uint64_t block) = 0; // until the next call
    virtual const char* GetPathName() = 0;
};

class StreamReadTransfer : public TransferBase<StreamReadTransfer> {
public:
    static constexpr bool kIsReading = true, kIsWriting = false;
    StreamReadTransfer(CacheReader& cache, uint64_t position, uint64_t size, uint32_t transferFlags = 0,
                       FileReferences* refs = nullptr);

    void BeginField(const char*, const char*, const void*, uint32_t) {}
    void EndField() {}
    void SetVersion(int) {}
    void AddMetaFlags(uint32_t) {}
    int BeginTemporary() { return 0; }
    bool EndTemporary(int) { return true; }

    template <class V> void TransferLeaf(V& value) {
        if constexpr (std::is_same_v<V, bool>) {
            uint8_t byte;
            Read(&byte, 1);
            value = byte != 0;
        } else
            Read(&value, sizeof value);
    }
    template <class C> void TransferArray(C& container, uint32_t) {
        using T = typename C::value_type;
        if constexpr (kIsBulkArray<C>) {
            container.resize(ReadCount(sizeof(T)));
            Read(container.data(), container.size() * sizeof(T));
        } else if constexpr (requires { container.emplace_back(); }) {
            size_t count = ReadCount(1);
            container.clear();
            container.reserve(
                std::min(count, size_t(GetBytesLeft() / sizeof(T)) + 1)); // a lie about the count costs nothing
            for (; count && !m_IsOutOfBounds; --count) Transfer(container.emplace_back(), "data");
        } else if constexpr (requires { container.Point(nullptr, 0); }) {
            size_t count = ReadCount(1);
            T* elements = static_cast<T*>(arena->allocate(count * sizeof(T), alignof(T)));
            std::uninitialized_value_construct_n(elements, count);
            container.Point(elements, count);
            for (T& element : container) Transfer(element, "data");
        } else {
            container.clear();
            for (size_t count = ReadCount(1); count && !m_IsOutOfBounds; --count) {
                if constexpr (requires { typename C::mapped_type; }) {
                    std::pair<typename C::key_type, typename C::mapped_type> element{};
                    Transfer(element, "data");
                    container.insert(std::move(element));
                } else {
                    T element{};
                    Transfer(element, "data");
                    container.insert(std::move(element));
                }
            }
        }
    }
    bool TransferReference(InstanceID& id) {
        int32_t words[2];
        Read(words, 8);
        id = flags & kReferencesByFile ? m_References->ToInstanceID(words[0], words[1]) : words[0];
        return true;
    }
    void TransferTypelessBytes(Vector<uint8_t>& bytes, const char*, uint32_t = 0) {
        TransferArray(bytes, 0);
        Align();
    }
    void Align() {
        size_t padding = -(m_Cursor - m_BlockBegin) & 3;
        if (size_t(m_BlockEnd - m_Cursor) >= padding)
            m_Cursor += padding;
        else {
            uint8_t unused[4];
            ReadAcrossBlocks(unused, padding);
        }
    }
    void Read(void* to, size_t size) {
        if (size_t(m_BlockEnd - m_Cursor) >= size) [[likely]] {
            if (size) memcpy(to, m_Cursor, size);
            m_Cursor += size;
        } else
            ReadAcrossBlocks(static_cast<uint8_t*>(to), size);
    }
    /// A count that the bytes left can't hold is an out-of-bounds read, told before any memory is taken for it.
    size_t ReadCount(size_t smallestElement);
    uint64_t GetPosition() const { return m_Block * m_BlockSize + (m_Cursor - m_BlockBegin); }
    uint64_t GetBytesLeft() const { return m_RangeEnd - std::min(m_RangeEnd, GetPosition()); }
    bool IsOutOfBounds() const { return m_IsOutOfBounds; }

    struct Arena { // memory of structures that own nothing
        std::vector<std::unique_ptr<std::max_align_t[]>> blocks;
        void* allocate(size_t size, size_t) {
            return blocks.emplace_back(new std::max_align_t[size / sizeof(std::max_align_t) + 1]).get();
        }
    };
    Arena* arena = nullptr;

private:
    void ReadAcrossBlocks(uint8_t* to, size_t size);
    void LockBlock(uint64_t block);
    void ReportOutOfBounds(uint64_t end);

    const uint8_t *m_Cursor = nullptr, *m_BlockEnd = nullptr,
                  *m_BlockBegin = nullptr; // the end is also clamped to the range
    uint64_t m_Block = 0, m_BlockSize, m_RangeEnd;
    bool m_IsOutOfBounds = false;
    CacheReader& m_Cache;
    FileReferences* m_References;
};

/// Visits references, and may replace them.
class GenerateIDFunctor {
public:
    virtual ~GenerateIDFunctor() = default;
    virtual InstanceID GenerateInstanceID(InstanceID id, uint32_t metaFlags) = 0;
};

class PointerRemapTransfer : public TransferBase<PointerRemapTransfer> {
public:
    static constexpr bool kIsReading = false, kIsWriting = false;
    PointerRemapTransfer(GenerateIDFunctor& functor, bool storeResults, uint32_t transferFlags = 0)
        : m_Functor(functor),
          m_StoreResults(storeResults) {
        flags = transferFlags;
    }

    bool StoresResults() const { return m_StoreResults; }

    void BeginField(const char*, const char*, const void*, uint32_t metaFlags) {
        m_Stack.push_back(m_MetaFlags);
        m_MetaFlags |= metaFlags;
    }
    void EndField() {
        m_MetaFlags = m_Stack.back();
        m_Stack.pop_back();
    }
    void SetVersion(int) {}
    void AddMetaFlags(uint32_t metaFlags) { m_MetaFlags |= metaFlags; }
    int BeginTemporary() { return m_Changes; }
    bool EndTemporary(int before) { return m_Changes != before; }
    template <class V> void TransferLeaf(V&) {}
    template <class C> void TransferArray(C& container, uint32_t) {
        if constexpr (!StoredLeaf<typename C::value_type>)
            for (auto& element : container) Transfer(const_cast<typename C::value_type&>(element), "data");
    }
    bool TransferReference(InstanceID& id) {
        InstanceID result = m_Functor.GenerateInstanceID(id, m_MetaFlags);
        if (!m_StoreResults || result == id) return false;
        id = result;
        ++m_Changes;
        return true;
    }
    void TransferTypelessBytes(Vector<uint8_t>&, const char*, uint32_t = 0) {}
    void Align() {}

private:
    GenerateIDFunctor& m_Functor;
    bool m_StoreResults;
    int m_Changes = 0;
    uint32_t m_MetaFlags = 0;
    TempVector<uint32_t> m_Stack;
};

struct TypeTree : Labeled<MemLabel::TypeTree> {
    Vector<std::unique_ptr<TypeTree>, MemLabel::TypeTree> children;
    TypeTree* father = nullptr;
    std::string type, name;
    int32_t byteSize = -1, index = -1;
    bool isArray = false;
    int32_t version = 1;
    uint32_t metaFlags = 0;
    int32_t byteOffset = -1;
    void* data = nullptr; // the live field, while its object lives

    TypeTree* FindByPath(std::string_view path);
    static bool IsEqual(const TypeTree& a, const TypeTree& b);
};

class TypeTreeBuildTransfer : public TransferBase<TypeTreeBuildTransfer> {
public:
    static constexpr bool kIsReading = false, kIsWriting = false;
    TypeTreeBuildTransfer(TypeTree& root, void* object, size_t size, uint32_t transferFlags = 0)
        : m_Root(root),
          m_Object(object),
          m_Size(size) {
        flags = transferFlags;
    }

    void BeginField(const char* name, const char* type, void* data, uint32_t metaFlags);
    void EndField();
    void SetVersion(int version) { m_Current->version = version; }
    void AddMetaFlags(uint32_t metaFlags) { m_Current->metaFlags |= metaFlags; }
    int BeginTemporary() {
        ++m_Temporaries;
        return 0;
    }
    bool EndTemporary(int) {
        --m_Temporaries;
        return false;
    }
    template <class V> void TransferLeaf(V&) { m_Current->byteSize = sizeof(V); }
    template <class C> void TransferArray(C&, uint32_t metaFlags) {
        BeginArray("Array", "Array", metaFlags);
        BeginTemporary();
        if constexpr (requires { typename C::mapped_type; }) {
            std::pair<typename C::key_type, typename C::mapped_type> element{};
            Transfer(element, "data");
        } else {
            typename C::value_type element{};
            Transfer(element, "data");
        }
        EndTemporary(0);
        EndField();
    }
    bool TransferReference(InstanceID&);
    void TransferTypelessBytes(Vector<uint8_t>&, const char* name, uint32_t metaFlags = 0);
    void Align();

private:
    void BeginArray(const char* name, const char* type, uint32_t metaFlags);
    TypeTree& m_Root;
    TypeTree* m_Current = nullptr;
    void* m_Object;
    size_t m_Size;
    int m_NextIndex = 0, m_Temporaries = 0;
};

/// Lays a structure out in one relocatable block: structures as they lie in memory, arrays behind self-relative
/// offsets.
class PackedBlobTransfer : public TransferBase<PackedBlobTransfer> {
public:
    static constexpr bool kIsReading = false, kIsWriting = true;
    explicit PackedBlobTransfer(Vector<uint8_t>& blob) : m_Blob(blob) {}
    template <class T> void TransferRoot(T& root) {
        Place(&root, sizeof(T), alignof(T), [&] { root.Transfer(*this); });
    }

    void BeginField(const char*, const char*, const void*, uint32_t) {}
    void EndField() {}
    void SetVersion(int) {}
    void AddMetaFlags(uint32_t) {}
    int BeginTemporary() { return 0; }
    bool EndTemporary(int) { return false; }
    void Align() {}
    template <class V> void TransferLeaf(V& value) { memcpy(&m_Blob[ToBlob(&value)], &value, sizeof value); }
    template <class T> void TransferArray(OffsetArray<T>& array, uint32_t) {
        size_t at = ToBlob(&array), begin = (m_Blob.size() + alignof(T) - 1) & ~(alignof(T) - 1);
        if (array.count)
            Place(array.begin(), array.count * sizeof(T), alignof(T), [&] {
                for (T& e : array) Transfer(e, "data");
            });
        int64_t offset = array.count ? int64_t(begin - at) : 0;
        memcpy(&m_Blob[at], &offset, 8);
        memcpy(&m_Blob[at + offsetof(OffsetArray<T>, count)], &array.count, 4);
    }

private:
    size_t ToBlob(const void* field) const { return m_Begin + (static_cast<const char*>(field) - m_Source); }
    template <class F> void Place(const void* source, size_t size, size_t align, F fields) {
        const char* outerSource = m_Source;
        size_t outerBegin = m_Begin;
        m_Source = static_cast<const char*>(source);
        m_Begin = (m_Blob.size() + align - 1) & ~(align - 1);
        m_Blob.resize(m_Begin + size);
        fields();
        m_Source = outerSource, m_Begin = outerBegin;
    }
    Vector<uint8_t>& m_Blob;
    const char* m_Source = nullptr;
    size_t m_Begin = 0;
};

#define IMPLEMENT_TRANSFER(Self)                                                                                       \
    void Self::TransferBinaryWrite(StreamWriteTransfer& transfer) { Transfer(transfer); }                              \
    void Self::TransferBinaryRead(StreamReadTransfer& transfer) { Transfer(transfer); }                                \
    void Self::TransferReferences(PointerRemapTransfer& transfer) { Transfer(transfer); }                              \
    void Self::TransferTypeTree(TypeTreeBuildTransfer& transfer) { Transfer(transfer); }                               \
    template void Self::Transfer(StreamWriteTransfer&);                                                                \
    template void Self::Transfer(StreamReadTransfer&);                                                                 \
    template void Self::Transfer(PointerRemapTransfer&);                                                               \
    template void Self::Transfer(TypeTreeBuildTransfer&);
