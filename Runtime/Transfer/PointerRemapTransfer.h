#pragma once
#include "Runtime/Transfer/StoredForms.h"
#include "Runtime/Transfer/TransferBase.h"

/// Called with each reference and the combined meta flags of all fields around it; returns the ID to put in its place.
class GenerateIDFunctor {
public:
    virtual ~GenerateIDFunctor() = default;
    virtual InstanceID GenerateInstanceID(InstanceID id, uint32_t metaFlags) = 0;
};

/// Visits the references of an object, and replaces them if storeResults is set.
class PointerRemapTransfer : public TransferBase<PointerRemapTransfer> {
public:
    static constexpr bool kIsReading = false, kIsWriting = false;
    PointerRemapTransfer(GenerateIDFunctor& functor, bool storeResults, uint32_t transferFlags = 0)
        : m_Functor(functor),
          m_StoreResults(storeResults) {
        flags = transferFlags;
    }
    bool StoresResults() const { return m_StoreResults; }

    template <class V> void Transfer(V&& value, const char*, uint32_t metaFlags = 0, const char* = nullptr) {
        using Value = std::remove_reference_t<V>;
        if constexpr (!kIsPlainData<Value>) {
            uint32_t outer = PushFieldFlags(metaFlags);
            StoredForm<Value>::Transfer(value, *this);
            PopFieldFlags(outer);
        }
    }
    template <class V> bool TransferTemporary(V& value, const char* name, uint32_t metaFlags, const char*) {
        int before = m_Changes;
        Transfer(value, name, metaFlags);
        return m_Changes != before;
    }

    /// Adds meta flags to the references that follow, until PopFieldFlags gets the value returned here.
    uint32_t PushFieldFlags(uint32_t metaFlags) {
        uint32_t outer = m_MetaFlags;
        m_MetaFlags |= metaFlags;
        return outer;
    }
    void PopFieldFlags(uint32_t outer) { m_MetaFlags = outer; }
    void AddMetaFlags(uint32_t metaFlags) { m_MetaFlags |= metaFlags; }

    template <class V> void TransferLeaf(V&) {}
    template <class C> void TransferArray(C& container, uint32_t) {
        if constexpr (kIsPlainData<C>)
            return;
        else if constexpr (KeyedContainer<C>) {
            if constexpr (!kIsPlainData<typename C::key_type>)
                if (m_StoreResults) return RemapKeys(container);
        }
        for (auto& element : container) Transfer(const_cast<std::remove_cvref_t<decltype(element)>&>(element), "data");
    }
    bool TransferReference(InstanceID& id) { // true if it was replaced
        InstanceID result = m_Functor.GenerateInstanceID(id, m_MetaFlags);
        if (!m_StoreResults || result == id) return false;
        id = result;
        ++m_Changes;
        return true;
    }
    void TransferTypelessBlobSize(uint32_t&, const char*, uint32_t = 0) {}
    void TransferTypelessBlobBytes(uint32_t, const void*) {}
    void SetVersion(int) {}
    void Align() {}

private:
    template <class C> void RemapKeys(C& container) { // a new container, since keys determine the order
        C remapped;
        for (const auto& element : container) {
            typename LooseElement<typename C::value_type>::Type loose(element);
            Transfer(loose, "data");
            remapped.insert(std::move(loose));
        }
        container = std::move(remapped);
    }

    GenerateIDFunctor& m_Functor;
    bool m_StoreResults;
    int m_Changes = 0;
    uint32_t m_MetaFlags = 0;
};
