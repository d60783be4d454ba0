#pragma once
// The implementation of Description; writing scripts needs none of it. The templates are instantiated for every class
// and member, so they only gather what depends on the type, and Reflection.cpp does the rest.
#include <bit>

#include "ScriptCore/ISerializationCallbackReceiver.h"
#include "ScriptCore/List.h"

namespace Script {

/// How to handle a variable of a C++ type. A null function means that it is plain bytes: zero, copy or ignore them.
struct Storage {
    size_t size;
    void (*create)(void* memory);
    void (*destroy)(void* variable);
    void (*assign)(void* variable, const void* value);
    bool (*equals)(const void* a, const void* b);
    String (*toString)(const void* variable);
    struct Items {
        char* data;
        int count;
    };
    Items (*items)(void* list, int resizeTo); ///< for lists; resizeTo -1 keeps the length
};

namespace Inside {

using Attributes = std::initializer_list<Value>;
using Call = decltype(Method::call);
void NameType(Type& type, const char* fullName, Attributes attributes, const Type* base);
void AddInterface(Type& type, const Type& interface);
void AddField(Type& type, const char* name, const Type& ofField, ptrdiff_t offset, Attributes attributes);
void AddProperty(Type& type, const char* name, Method get, Method set, Attributes attributes);
void AddMethod(Type& type, Method method, Attributes attributes);
void AddEnumValue(Type& type, const char* name, int64_t value);
Method MakeMethod(const char* name, const Type& result, std::initializer_list<Method::Parameter> parameters,
                  const std::type_info& signature, Call call);

template <class T> constexpr bool isRef = false;
template <class T> constexpr bool isRef<Ref<T>> = true;

template <class S, class R, class... A>
void CallMethod(const Method& method, ScriptObject* self, void* const* arguments, Value* result) {
    auto call = [&](auto&&... a) -> R {
        if constexpr (std::is_void_v<S>)
            return reinterpret_cast<R (*)(A...)>(method.function)(std::forward<decltype(a)>(a)...);
        else
            return (self->*std::bit_cast<S ScriptObject::*>(method.method))(std::forward<decltype(a)>(a)...);
    };
    [&]<size_t... I>(std::index_sequence<I...>) {
        if constexpr (std::is_void_v<R>)
            call(*static_cast<std::remove_cvref_t<A>*>(arguments[I])...);
        else if (result)
            *result = call(*static_cast<std::remove_cvref_t<A>*>(arguments[I])...);
        else
            call(*static_cast<std::remove_cvref_t<A>*>(arguments[I])...);
    }
    (std::index_sequence_for<A...>());
}

template <class S> struct Signature;
template <class R, class... A> struct Signature<R(A...)> {
    template <class S> static Method Make(const char* name) {
        return MakeMethod(name, TypeOf<std::decay_t<R>>(),
                          {{&TypeOf<std::decay_t<A>>(),
                            std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>>}...},
                          typeid(R(A...)), &CallMethod<S, R, A...>);
    }
};
template <class R, class... A> struct Signature<R(A...) const> : Signature<R(A...)> {};

template <class T, class S> Method MakeMethod(const char* name, S T::*method) {
    Method made = Signature<S>::template Make<S>(name);
    made.method = std::bit_cast<AnyMethod>(static_cast<S ScriptObject::*>(method));
    return made;
}

} // namespace Inside

template <class T> template <class Base, class... A> void Description<T>::Class(const char* fullName, A... attributes) {
    static_assert(std::derived_from<T, Base>);
    Inside::NameType(m_Type, fullName, {Value(std::move(attributes))...}, &TypeOf<Base>());
}
template <class T> template <class... A> void Description<T>::Struct(const char* fullName, A... attributes) {
    Inside::NameType(m_Type, fullName, {Value(std::move(attributes))...}, nullptr);
}
template <class T> template <class Interface> void Description<T>::Implements() {
    static_assert(std::derived_from<T, Interface>);
    Inside::AddInterface(m_Type, TypeOf<Interface>());
}
template <class T> template <class M, class... A>
void Description<T>::Field(const char* name, M T::*field, A... attributes) {
    if constexpr (std::is_const_v<M>) { // reading would overwrite it
        Field(name, const_cast<std::remove_const_t<M> T::*>(field), std::move(attributes)..., NonSerialized());
    } else {
        static_assert(sizeof(field) == sizeof(ptrdiff_t)); // a pointer to a field is its offset
        Inside::AddField(m_Type, name, TypeOf<M>(), std::bit_cast<ptrdiff_t>(field), {Value(std::move(attributes))...});
    }
}
template <class T> template <class S, class... A>
void Description<T>::Method(const char* name, S T::*method, A... attributes) {
    Inside::AddMethod(m_Type, Inside::MakeMethod(name, method), {Value(std::move(attributes))...});
}
template <class T> template <class R, class... P, class... A>
void Description<T>::Method(const char* name, R (*staticMethod)(P...), A... attributes) {
    Script::Method made = Inside::Signature<R(P...)>::template Make<void>(name);
    made.function = reinterpret_cast<void (*)()>(staticMethod);
    Inside::AddMethod(m_Type, std::move(made), {Value(std::move(attributes))...});
}
template <class T> template <class G, class S, class... A>
void Description<T>::Property(const char* name, G T::*get, S T::*set, A... attributes) {
    Inside::AddProperty(m_Type, name, Inside::MakeMethod(name, get), Inside::MakeMethod(name, set),
                        {Value(std::move(attributes))...});
}
template <class T> template <class S, class... A>
void Description<T>::Property(const char* name, std::nullptr_t, S T::*set, A... attributes) {
    Inside::AddProperty(m_Type, name, {}, Inside::MakeMethod(name, set), {Value(std::move(attributes))...});
}
template <class T> template <class G, class... A>
void Description<T>::Property(const char* name, G T::*get, A... attributes) {
    Inside::AddProperty(m_Type, name, Inside::MakeMethod(name, get), {}, {Value(std::move(attributes))...});
}
template <class T>
void EnumDescription<T>::Enum(const char* fullName, std::initializer_list<std::pair<const char*, T>> values) {
    Inside::NameType(type, fullName, {}, nullptr);
    for (auto& [name, value] : values) Inside::AddEnumValue(type, name, int64_t(value));
}

namespace Inside {

template <class T> constexpr Storage StorageOf() {
    Storage storage{sizeof(T), {}, {}, {}, {}, {}, {}};
    if constexpr (!std::is_trivially_default_constructible_v<T> && std::is_default_constructible_v<T>)
        storage.create = [](void* memory) { new (memory) T(); };
    if constexpr (!std::is_trivially_destructible_v<T>)
        storage.destroy = [](void* variable) { static_cast<T*>(variable)->~T(); };
    if constexpr (!std::is_trivially_copyable_v<T> && std::is_copy_assignable_v<T>)
        storage.assign = [](void* variable, const void* value) {
            *static_cast<T*>(variable) = *static_cast<const T*>(value);
        };
    return storage;
}
template <class T> constexpr Storage StorageOfList() {
    Storage storage = StorageOf<T>();
    storage.items = [](void* list, int resizeTo) {
        auto& items = *static_cast<T*>(list);
        if (resizeTo >= 0) items.resize(size_t(resizeTo));
        return Storage::Items{reinterpret_cast<char*>(items.data()), items.Count()};
    };
    return storage;
}
template <class T> constexpr Storage StorageOfStruct() {
    Storage storage = StorageOf<T>();
    if constexpr (
        requires(const T& v) { static_cast<bool>(v.Equals(v)); } || requires(const T& v) { static_cast<bool>(v == v); })
        storage.equals = [](const void* a, const void* b) {
            return AreEqual(*static_cast<const T*>(a), *static_cast<const T*>(b));
        };
    if constexpr (requires(const T& v) { String(v.ToString()); })
        storage.toString = [](const void* variable) { return String(static_cast<const T*>(variable)->ToString()); };
    return storage;
}

template <class T> void DescribeType(Type& type) {
    if constexpr (isRef<T>) {
        type.kind = TypeKind::Class;
        type.held = Type::HeldReference;
        type.storage = TypeOf<AnyRef>().storage;
        type.element = &TypeOf<typename T::Class>();
    } else if constexpr (std::is_enum_v<T>) {
        // An enum that names no type counts as an int, though compilers may give it an unsigned one. Only the others
        // can be made from a number in braces.
        constexpr bool isInt = sizeof(T) == sizeof(int) && !requires { T{0}; };
        const Type& number = isInt ? TypeOf<int32_t>() : TypeOf<std::underlying_type_t<T>>();
        type.kind = number.kind;
        type.storage = number.storage;
        type.isEnum = true;
        if constexpr (requires(EnumDescription<T> & d) { Describe(d); }) {
            EnumDescription<T> d{type};
            Describe(d);
        }
    } else if constexpr (requires { requires std::derived_from<T, List<typename T::Element>>; }) {
        static constexpr Storage storage = StorageOfList<T>();
        type.kind = std::same_as<T, List<typename T::Element>> ? TypeKind::List : TypeKind::Array;
        type.held = Type::HeldOutside;
        type.storage = &storage;
        type.element = &TypeOf<typename T::Element>();
    } else {
        type.isAbstract = std::is_abstract_v<T>;
        if constexpr (std::derived_from<T, ScriptObject>) {
            static constexpr Storage storage{sizeof(T), {}, {}, {}, {}, {}, {}};
            type.kind = TypeKind::Class;
            type.storage = &storage;
            if constexpr (std::default_initializable<T>) type.create = []() -> ScriptObject* { return new T(); };
        } else if constexpr (std::is_abstract_v<T>) {
            static_assert(
                requires(Description<T> & d) { T::Describe(d); },
                "an interface needs a Describe with type.Struct, and its scripts type.Implements");
            type.kind = TypeKind::Class;
            type.isInterface = true;
        } else {
            static constexpr Storage storage = StorageOfStruct<T>();
            type.held = Value::IsHeldInside<T>() ? Type::HeldInside : Type::HeldOutside;
            type.storage = &storage;
        }
        if constexpr (std::derived_from<T, ISerializationCallbackReceiver>)
            type.receiver = [](void* object) -> ISerializationCallbackReceiver* { return static_cast<T*>(object); };
        if constexpr (requires(Description<T> & d) { T::Describe(d); }) {
            Description<T> d(type);
            T::Describe(d);
        } else
            static_assert(!std::derived_from<T, ScriptObject>,
                          "this script class needs a Describe of its own, static and public");
    }
}

/// Describes the type unless that is done or under way. A null describe means a built-in type, which Type.cpp lists.
const Type& PrepareType(std::atomic<const Type*>& known, const std::type_info& id, void (*describe)(Type&));

/// Several C++ types may stand for one type of the scripts.
template <class T> struct Canonical { using Type = T; };
template <> struct Canonical<Bool> { using Type = bool; };
template <> struct Canonical<char> { using Type = int8_t; };
template <> struct Canonical<long long> { using Type = int64_t; };
template <> struct Canonical<unsigned long long> { using Type = uint64_t; };

template <class T> constexpr bool isBuiltIn = std::is_fundamental_v<T> || std::same_as<T, Value> ||
                                              std::same_as<T, String> || std::same_as<T, AnyRef> ||
                                              std::same_as<T, ScriptObject> || std::same_as<T, const Type*>;

} // namespace Inside

template <class T> const Type& TypeOf() {
    static std::atomic<const Type*> known = nullptr;
    if (const Type* type = known.load(std::memory_order_acquire)) [[likely]]
        return *type;
    using C = typename Inside::Canonical<T>::Type;
    if constexpr (Inside::isBuiltIn<C>)
        return Inside::PrepareType(known, typeid(C), nullptr);
    else
        return Inside::PrepareType(known, typeid(C), &Inside::DescribeType<C>);
}

} // namespace Script
