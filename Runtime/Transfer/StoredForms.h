#pragma once
// Included by Transfer.h: what each type of value looks like in a stream and in a type tree.
#include <array>
#include <map>
#include <set>
#include <string>

template <class V>
concept StoredLeaf = std::is_arithmetic_v<V> || std::is_enum_v<V>;

template <class V> constexpr const char* LeafTypeName() {
    if constexpr (std::is_enum_v<V>)
        return LeafTypeName<std::underlying_type_t<V>>();
    else if constexpr (std::is_same_v<V, bool>)
        return "bool";
    else if constexpr (std::is_same_v<V, char>)
        return "char";
    else if constexpr (std::is_same_v<V, float>)
        return "float";
    else if constexpr (std::is_same_v<V, double>)
        return "double";
    else {
        constexpr const char* names[2][4] = {{"UInt8", "UInt16", "unsigned int", "UInt64"},
                                             {"SInt8", "SInt16", "int", "SInt64"}};
        return names[std::is_signed_v<V>][sizeof(V) == 1 ? 0 : sizeof(V) == 2 ? 1 : sizeof(V) == 4 ? 2 : 3];
    }
}

// A structure that describes itself.
template <class V> struct StoredForm {
    static constexpr const char* kTypeName = V::kTypeName;
    template <class Kind> static void Transfer(V& value, Kind& kind) { value.Transfer(kind); }
};

template <StoredLeaf V> struct StoredForm<V> {
    static constexpr const char* kTypeName = LeafTypeName<V>();
    template <class Kind> static void Transfer(V& value, Kind& kind) { kind.TransferLeaf(value); }
};

// Arrays. Those of one-byte values end aligned by themselves; after two-byte values the class aligns.
template <class C> struct StoredArray {
    template <class Kind> static void Transfer(C& value, Kind& kind) {
        kind.TransferArray(value, 0);
        if constexpr (StoredLeaf<typename C::value_type> && sizeof(typename C::value_type) == 1) kind.Align();
    }
};
template <class T, class A> struct StoredForm<std::vector<T, A>> : StoredArray<std::vector<T, A>> {
    static constexpr const char* kTypeName = "vector";
};
template <class T, class L, class A> struct StoredForm<std::set<T, L, A>> : StoredArray<std::set<T, L, A>> {
    static constexpr const char* kTypeName = "set";
};
template <class K, class T, class L, class A> struct StoredForm<std::map<K, T, L, A>>
    : StoredArray<std::map<K, T, L, A>> {
    static constexpr const char* kTypeName = "map";
};
template <> struct StoredForm<std::string> {
    static constexpr const char* kTypeName = "string";
    template <class Kind> static void Transfer(std::string& value, Kind& kind) {
        kind.TransferArray(value, 1);
        kind.Align();
    }
};
template <class K, class T> struct StoredForm<std::pair<K, T>> {
    static constexpr const char* kTypeName = "pair";
    template <class Kind> static void Transfer(std::pair<K, T>& value, Kind& kind) {
        kind.Transfer(const_cast<std::remove_const_t<K>&>(value.first), "first");
        kind.Transfer(value.second, "second");
    }
};

/// An array that owns nothing: its elements lie in the arena of the transfer that read it, or behind a self-relative
/// offset in a packed blob.
template <class T> struct OffsetArray {
    using value_type = T;
    int64_t offset = 0; // from this field to the first element
    uint32_t count = 0;
    T* begin() { return offset ? reinterpret_cast<T*>(reinterpret_cast<char*>(&offset) + offset) : nullptr; }
    T* end() { return begin() + count; }
    size_t size() const { return count; }
    void Point(T* elements, size_t n) {
        offset = n ? reinterpret_cast<char*>(elements) - reinterpret_cast<char*>(&offset) : 0;
        count = uint32_t(n);
    }
};
template <class T> struct StoredForm<OffsetArray<T>> : StoredArray<OffsetArray<T>> {
    static constexpr const char* kTypeName = "OffsetPtr";
};
