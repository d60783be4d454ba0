#pragma once
// How descriptions work. Nobody needs to read this to write scripts.
#include <bit>

#include "ScriptCore/List.h"

namespace Script {

struct Storage {
    size_t size;
    Value (*box)(const void* variable); ///< its value, or the default for null
    void (*assign)(void* variable, const Value& value);
    struct Items {
        char* data;
        int count;
    };
    Items (*items)(void* list, int resizeTo); ///< resizeTo -1 leaves the length
};

template <class A> const A* Attributed::Attribute() const {
    for (auto& attribute : attributes)
        if (attribute.Is<A>()) return &attribute.Get<A>();
    return nullptr;
}

template <class T> constexpr bool isRef = false;
template <class T> constexpr bool isRef<Ref<T>> = true;

/// Passes what is stored at an address to a parameter of type P.
template <class P> decltype(auto) Argument(void* data) {
    using V = std::remove_cvref_t<P>;
    if constexpr (isRef<V>)
        return V(data ? *static_cast<AnyRef*>(data) : AnyRef());
    else
        return *static_cast<V*>(data);
}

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
            call(Argument<A>(arguments[I])...);
        else {
            Value returned = call(Argument<A>(arguments[I])...);
            if (result) *result = std::move(returned);
        }
    }
    (std::index_sequence_for<A...>());
}

template <class S> struct Signature;
template <class R, class... A> struct Signature<R(A...)> {
    template <class S> static void Fill(Method& m) {
        m.type = &TypeOf<std::decay_t<R>>();
        m.parameters = {{&TypeOf<std::decay_t<A>>(),
                         std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>>}...};
        m.signature = &typeid(R(A...));
        m.call = &CallMethod<S, R, A...>;
    }
};
template <class R, class... A> struct Signature<R(A...) const> : Signature<R(A...)> {};

template <class T, class S> Method MakeMethod(const char* name, S T::*method) {
    Method made;
    made.name = name;
    made.method = std::bit_cast<AnyMethod>(static_cast<S ScriptObject::*>(method));
    Signature<S>::template Fill<S>(made);
    return made;
}

template <class T> template <class Base, class... A> void Description<T>::Class(const char* fullName, A... attributes) {
    static_assert(std::derived_from<T, Base>);
    Struct(fullName, attributes...);
    m_Type.base = &TypeOf<Base>();
}
template <class T> template <class... A> void Description<T>::Struct(const char* fullName, A... attributes) {
    m_Type.name = fullName;
    m_Type.attributes = {Value(attributes)...};
}
template <class T> template <class Interface> void Description<T>::Implements() {
    static_assert(std::derived_from<T, Interface>);
    m_Type.interfaces.push_back(&TypeOf<Interface>());
}
template <class T> template <class M, class... A>
void Description<T>::Field(const char* name, M T::*member, A... attributes) {
    static_assert(sizeof(member) == sizeof(ptrdiff_t)); // a pointer to a field is its offset
    Script::Field field;
    field.name = name;
    field.type = &TypeOf<M>();
    field.attributes = {Value(attributes)...};
    if constexpr (std::derived_from<T, ScriptObject>)
        field.offset = std::bit_cast<ptrdiff_t>(static_cast<M ScriptObject::*>(member));
    else
        field.offset = std::bit_cast<ptrdiff_t>(member);
    m_Type.fields.push_back(std::move(field));
}
template <class T> template <class S, class... A>
void Description<T>::Method(const char* name, S T::*method, A... attributes) {
    m_Type.methods.push_back(MakeMethod<T>(name, method));
    m_Type.methods.back().attributes = {Value(attributes)...};
}
template <class T> template <class R, class... P>
void Description<T>::Method(const char* name, R (*staticMethod)(P...)) {
    Script::Method made;
    made.name = name;
    made.function = reinterpret_cast<void (*)()>(staticMethod);
    Signature<R(P...)>::template Fill<void>(made);
    m_Type.methods.push_back(std::move(made));
}
template <class T> template <class G, class S, class... A>
void Description<T>::Property(const char* name, G T::*get, S T::*set, A... attributes) {
    Script::Property property;
    property.name = name;
    property.get = MakeMethod<T>(name, get);
    property.set = MakeMethod<T>(name, set);
    property.type = property.get.type;
    property.attributes = {Value(attributes)...};
    m_Type.properties.push_back(std::move(property));
}
template <class T>
void EnumDescription<T>::Enum(const char* fullName, std::initializer_list<std::pair<const char*, T>> values) {
    type.name = fullName;
    for (auto& [name, value] : values) type.enumValues.emplace_back(name, int64_t(value));
}

template <class T> constexpr TypeKind KindOfNumber() {
    if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, Bool>)
        return TypeKind::Boolean;
    else if constexpr (std::is_same_v<T, char16_t>)
        return TypeKind::Char;
    else if constexpr (std::is_floating_point_v<T>)
        return sizeof(T) == 4 ? TypeKind::Single : TypeKind::Double;
    else
        return TypeKind(4 + 2 * std::countr_zero(sizeof(T)) + std::is_unsigned_v<T>);
}

template <class T> void DescribeType(Type& type) {
    if constexpr (std::is_void_v<T>) {
        type.kind = TypeKind::Void;
        return;
    } else {
        static Storage storage{sizeof(T), nullptr, nullptr, nullptr};
        type.storage = &storage;
        if constexpr (std::derived_from<T, ScriptObject>) { // one inside another object is passed on by reference
            storage.box = [](const void* variable) {
                return variable ? Value(AnyRef(static_cast<const T*>(variable))) : Value();
            };
        } else if constexpr (std::copyable<T> && std::default_initializable<T>) {
            storage.box = [](const void* variable) { return Value(variable ? *static_cast<const T*>(variable) : T()); };
            storage.assign = [](void* variable, const Value& value) { *static_cast<T*>(variable) = value.Get<T>(); };
        }
        if constexpr (isRef<T>) {
            type.kind = TypeKind::Class;
            type.element = &TypeOf<typename T::Class>();
            storage.assign = [](void* variable, const Value& value) {
                *static_cast<AnyRef*>(variable) = value == nullptr ? AnyRef() : value.Get<AnyRef>();
            };
        } else if constexpr (std::is_enum_v<T>) {
            type.kind = KindOfNumber<std::underlying_type_t<T>>();
            type.isEnum = true;
            if constexpr (requires(EnumDescription<T> & d) { Describe(d); }) {
                EnumDescription<T> d{type};
                Describe(d);
            }
        } else if constexpr (std::is_arithmetic_v<T> || std::is_same_v<T, Bool>) {
            type.kind = KindOfNumber<T>();
        } else if constexpr (std::is_same_v<T, String>) {
            type.kind = TypeKind::String;
        } else if constexpr (requires { typename T::Element; }) {
            type.kind = std::same_as<T, List<typename T::Element>> ? TypeKind::List : TypeKind::Array;
            type.element = &TypeOf<typename T::Element>();
            storage.items = [](void* list, int resizeTo) {
                auto& items = *static_cast<T*>(list);
                if (resizeTo >= 0) items.resize(size_t(resizeTo));
                return Storage::Items{reinterpret_cast<char*>(items.data()), items.Count()};
            };
        } else {
            type.isAbstract = std::is_abstract_v<T>;
            if constexpr (std::derived_from<T, ScriptObject>) {
                type.kind = TypeKind::Class;
                if constexpr (std::default_initializable<T>) type.create = []() -> ScriptObject* { return new T(); };
            }
            if constexpr (requires(Description<T> & d) { T::Describe(d); }) {
                Description<T> d(type);
                T::Describe(d);
            } else
                static_assert(!std::derived_from<T, ScriptObject> || std::same_as<T, ScriptObject>,
                              "this script class needs a Describe of its own");
        }
    }
}

/// Describes the type unless that is done or under way.
void PrepareType(Type& type, const std::type_info& id, std::atomic<bool>& ready, void (*describe)(Type&));

template <class T> const Type& TypeOf() {
    static Type* const type = new Type; // its address is known before it is described: classes refer to each other
    static std::atomic<bool> ready = false;
    if (!ready.load(std::memory_order_acquire)) [[unlikely]]
        PrepareType(*type, typeid(T), ready, &DescribeType<T>);
    return *type;
}

} // namespace Script
