#pragma once
#include "Runtime/Transfer/StoredForms.h"
#include "Runtime/Transfer/TransferBase.h"
#include <cstddef>

struct TypeTree;

/// Builds an object's type tree. Fields whose type only shows at run time are described with the operations below;
/// the caller then sets the byte size of a leaf at the current node.
class TypeTreeBuildTransfer : public TransferBase<TypeTreeBuildTransfer> {
public:
    static constexpr bool kIsReading = false, kIsWriting = false;
    TypeTreeBuildTransfer(TypeTree& root, const void* object, size_t objectSize, uint32_t transferFlags = 0)
        : m_Root(root),
          m_Object(object),
          m_ObjectSize(objectSize) {
        flags = transferFlags;
    }

    template <class V>
    void Transfer(V&& value, const char* name, uint32_t metaFlags = 0, const char* typeName = nullptr) {
        using Value = std::remove_reference_t<V>;
        if (!typeName) typeName = StoredForm<Value>::kTypeName;
        if constexpr (StoredLeaf<Value>)
            AddLeaf(name, typeName, &value, metaFlags, sizeof value);
        else {
            BeginField(name, typeName, &value, metaFlags);
            StoredForm<Value>::Transfer(value, *this);
            EndField();
        }
    }
    template <class V> bool TransferTemporary(V& value, const char* name, uint32_t metaFlags, const char* typeName) {
        ++m_Temporaries;
        Transfer(value, name, metaFlags, typeName);
        --m_Temporaries;
        return false;
    }

    void BeginField(const char* name, const char* type, void* data, uint32_t metaFlags);
    void EndField();
    void AddLeaf(const char* name, const char* type, void* data, uint32_t metaFlags, int32_t byteSize);
    void BeginArrayField(const char* name, const char* type, void* size, uint32_t metaFlags); // then add the element
    void EndVariableSizeField();
    TypeTree& GetCurrentNode() { return *m_Current; }

    template <class C> void TransferArray(C&, uint32_t metaFlags) {
        BeginArrayField("Array", "Array", nullptr, metaFlags);
        typename LooseElement<typename C::value_type>::Type element{};
        TransferTemporary(element, "data", 0, nullptr);
        EndVariableSizeField();
    }
    bool TransferReference(InstanceID&);
    void TransferTypelessBlobSize(uint32_t&, const char* name, uint32_t metaFlags = 0);
    void TransferTypelessBlobBytes(uint32_t, const void*) {}
    void SetVersion(int version);
    void AddMetaFlags(uint32_t metaFlags);
    void Align();

private:
    TypeTree& m_Root;
    TypeTree* m_Current = nullptr;
    const void* m_Object;
    size_t m_ObjectSize;
    int m_NextIndex = 0, m_Temporaries = 0;
};
