#pragma once
#include "Runtime/Core/MetaFlags.h"
#include <cstddef>
#include <cstdint>
#include <type_traits>
#include <utility>

/// What each type of value looks like in a stream and in a type tree. A kind of transfer knows leaves, arrays and
/// references; everything else is made of these.
///
/// A structure describes itself: `static constexpr const char* kTypeName` and a public `Transfer` template, or a
/// StoredForm of its own where it can't have them.
template <class V> struct StoredForm {
    static constexpr const char* kTypeName = V::kTypeName;
    template <class Kind> static void Transfer(V& value, Kind& kind) { value.Transfer(kind); }
};

// ---- leaves

template <class V>
concept StoredLeaf = std::is_arithmetic_v<V> || std::is_enum_v<V>;

template <StoredLeaf V> constexpr const char* LeafTypeName() {
    if constexpr (std::is_enum_v<V>)
        return LeafTypeName<std::underlying_type_t<V>>();
    else if constexpr (std::is_same_v<V, bool>)
        return "bool";
    else if constexpr (std::is_same_v<V, char>)
        return "char";
    else if constexpr (std::is_floating_point_v<V>)
        return sizeof(V) == 4 ? "float" : "double";
    else {
        constexpr const char* names[2][4] = {{"UInt8", "UInt16", "unsigned int", "UInt64"},
                                             {"SInt8", "SInt16", "int", "SInt64"}};
        return names[std::is_signed_v<V>][sizeof(V) == 1 ? 0 : sizeof(V) == 2 ? 1 : sizeof(V) == 4 ? 2 : 3];
    }
}

template <StoredLeaf V> struct StoredForm<V> {
    static constexpr const char* kTypeName = LeafTypeName<V>();
    template <class Kind> static void Transfer(V& value, Kind& kind) { kind.TransferLeaf(value); }
};

// ---- containers: a count, then the elements

template <class C> constexpr bool kHasTypeName = requires { C::kTypeName; }; // a structure that describes itself
template <class C>
concept StoredContainer = !kHasTypeName<C> && requires(C & c) {
    typename C::value_type;
    c.begin();
    c.end();
    c.size();
};

template <class C>
concept TextContainer = requires(C& c) {
    c.c_str();
};
template <class C>
concept KeyedContainer = requires(typename C::key_type* key) {
    key;
};
template <class C>
concept MappingContainer = requires(typename C::mapped_type* value) {
    value;
};
/// Other containers, such as std::array, have a fixed number of elements.
template <class C>
concept GrowingContainer = requires(C& c) {
    c.clear();
};

/// The type into which an element is read before it enters its container, where its key is constant.
template <class T> struct LooseElement { using Type = T; };
template <class K, class T> struct LooseElement<std::pair<const K, T>> { using Type = std::pair<K, T>; };

template <class C> constexpr const char* ContainerTypeName() {
    if (TextContainer<C>) return "string";
    if (MappingContainer<C>) return "map";
    if (KeyedContainer<C>) return "set";
    return GrowingContainer<C> ? "vector" : "staticvector";
}

/// Arrays of one-byte values are padded to 4 bytes here; after arrays of two-byte values the class calls Align.
template <class C, class Kind> void TransferContainer(C& container, Kind& kind, uint32_t metaFlags = 0) {
    kind.TransferArray(container, metaFlags);
    if constexpr (StoredLeaf<typename C::value_type> && sizeof(typename C::value_type) == 1) kind.Align();
}

template <StoredContainer C> struct StoredForm<C> {
    static constexpr const char* kTypeName = ContainerTypeName<C>();
    template <class Kind> static void Transfer(C& container, Kind& kind) {
        TransferContainer(container, kind, TextContainer<C> ? kHiddenField : kNoMetaFlags);
    }
};

template <class T, size_t N> struct StoredForm<T[N]> {
    struct Elements { // a plain array as a container
        using value_type = T;
        T* first;
        T* begin() const { return first; }
        T* end() const { return first + N; }
        T* data() const { return first; }
        static constexpr size_t size() { return N; }
    };
    static constexpr const char* kTypeName = "staticvector";
    template <class Kind> static void Transfer(T (&array)[N], Kind& kind) {
        Elements elements{array};
        TransferContainer(elements, kind);
    }
};

template <class K, class T> struct StoredForm<std::pair<K, T>> {
    static constexpr const char* kTypeName = "pair";
    template <class Kind> static void Transfer(std::pair<K, T>& value, Kind& kind) {
        kind.Transfer(const_cast<std::remove_const_t<K>&>(value.first), "first"); // only a LooseElement is written to
        kind.Transfer(value.second, "second");
    }
};

/// True for types that can't hold references, which searches for references skip.
template <class V> constexpr bool kIsPlainData = StoredLeaf<V>;
template <StoredContainer C> constexpr bool kIsPlainData<C> = kIsPlainData<typename C::value_type>;
template <class T, size_t N> constexpr bool kIsPlainData<T[N]> = kIsPlainData<T>;
template <class K, class T> constexpr bool kIsPlainData<std::pair<K, T>> =
    kIsPlainData<std::remove_const_t<K>>&& kIsPlainData<T>;

/// True if the elements have the same bytes in memory as in a stream, so that they can be copied at once.
template <class C> constexpr bool kIsBulkArray = [] {
    if constexpr (requires(C & c) { c.data(); })
        return StoredLeaf<typename C::value_type> && !std::is_same_v<typename C::value_type, bool>;
    else
        return false;
}();
