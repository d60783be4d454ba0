#pragma once
#include "SaveKit/Format/KS9Format.h"
#include "ScriptCore/Collections/Array2D.h"
#include "ScriptCore/Collections/HashSet.h"
#include "ScriptCore/Collections/Queue.h"
#include "ScriptCore/Collections/Stack.h"

namespace UlmarEngine::SaveKit {

/// What a record can hold: a single value, or one of seven collections of items. All are enumerated in their stored
/// order.
template <class T> struct Shape {
    static constexpr Key kCollection = Key::_Null;
    using Item = T;
};

#define KS9_SHAPE(Collection, key, add)                                                                                \
    template <class T> struct Shape<Collection<T>> {                                                                   \
        static constexpr Key kCollection = Key::key;                                                                   \
        using Item = T;                                                                                                \
        static void Add(Collection<T>& to, T item) { to.add(std::move(item)); }                                        \
    };
KS9_SHAPE(Array, _NativeArray, Add)
KS9_SHAPE(List, _List, Add)
KS9_SHAPE(HashSet, _HashSet, Add)
KS9_SHAPE(Queue, _Queue, Enqueue)
KS9_SHAPE(Stack, _Stack, Push)
#undef KS9_SHAPE

template <class T> struct Shape<Array2D<T>> {
    static constexpr Key kCollection = Key::_NativeArray;
    using Item = T;
};
template <class K, class V> struct Shape<Dictionary<K, V>> {
    static constexpr Key kCollection = Key::_Dictionary;
    using Item = V;
    using ItemKey = K;
};

template <class C>
concept SingleValue = Shape<C>::kCollection == Key::_Null;
template <class C>
concept KeyedItems = Shape<C>::kCollection == Key::_Dictionary;
template <class C>
concept RowsOfItems = std::same_as<C, Array2D<typename Shape<C>::Item>>;

/// A reference to a destroyed object is null too.
inline bool IsNull(const Value& value) {
    return value == nullptr || (value.Is<AnyRef>() && value.Get<AnyRef>() == nullptr);
}

/// Converts a loaded value to the type that the caller asks for: an int32 to an enumeration, a reference to any class
/// that its object derives from. Throws InvalidCastException for other types.
template <class T> T Unbox(const Value& value) {
    if constexpr (std::same_as<T, Value>) {
        return value;
    } else if constexpr (std::is_enum_v<T>) {
        return value.Is<T>() ? value.Get<T>() : T(value.Get<int32_t>());
    } else if constexpr (std::derived_from<T, AnyRef>) {
        if (IsNull(value)) return nullptr;
        const Type& wanted = TypeOf<typename T::Class>();
        if (!wanted.IsAssignableFrom(*value.GetType()))
            throw InvalidCastException("A " + value.GetType()->name + " is no " + wanted.name + ".");
        return T(value.Get<AnyRef>());
    } else if constexpr (std::same_as<T, String>) {
        return value == nullptr ? nullptr : value.Get<String>();
    } else {
        return value.Get<T>();
    }
}

} // namespace UlmarEngine::SaveKit
