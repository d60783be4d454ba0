#pragma once
#include "SaveKit/Format/Shape.h"
#include "SaveKit/Types/KS9Type.h"

namespace UlmarEngine::SaveKit {

/// Stands for every enumeration: they share one serialiser and one hash.
struct AnyEnum {
    static void Describe(Description<AnyEnum>& type) { type.Struct("System.Enum"); }
};

/// The serialisers, which KS9Init registers. A lookup returns null for an unknown type. Where types share a key, it
/// finds the one that was looked up last, or else the first.
struct KS9TypeManager {
    static Ref<KS9Type> GetKS9Type(const Type& type);
    static Ref<KS9Type> GetKS9Type(uint8_t key);
    static Ref<KS9Type> GetKS9Type(Key key) { return GetKS9Type(uint8_t(key)); }
    static Ref<KS9Type> GetKS9Type(int32_t hash);
    static void AddKS9Type(const Ref<KS9Type>& type); ///< replaces the type's earlier one

    template <class T> static Ref<KS9Type> GetKS9Type() {
        if constexpr (std::derived_from<T, AnyRef>)
            return GetKS9Type(TypeOf<typename T::Class>());
        else
            return GetKS9Type(TypeOf<T>());
    }

    static Dictionary<const Type*, Ref<KS9Type>>& GetTypes(); ///< loads the kit's defaults on first use
    static inline std::optional<Dictionary<const Type*, Ref<KS9Type>>> types;
    static inline Ref<KS9Type> cachedType;
};

/// The serialisers of a record's items.
struct KS9Types {
    KS9Types(Ref<KS9Type> value) : value(std::move(value)) {}
    KS9Types(Ref<KS9Type> key, Ref<KS9Type> value) : key(std::move(key)), value(std::move(value)) {}

    template <class C> static KS9Types Of() {
        Ref<KS9Type> key;
        if constexpr (KeyedItems<C>) key = KS9TypeManager::GetKS9Type<typename Shape<C>::ItemKey>();
        return {key, KS9TypeManager::GetKS9Type<typename Shape<C>::Item>()};
    }

    Ref<KS9Type> key; ///< null unless the record is a dictionary
    Ref<KS9Type> value;
};

} // namespace UlmarEngine::SaveKit
