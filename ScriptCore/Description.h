#pragma once
#include "ScriptCore/Type.h"

namespace Script {

// A described field is stored, unless it is NonSerialized or Private. C++ doesn't tell a description which fields are
// private, so the description says it.
struct NonSerialized {};             ///< on a field: it is never stored
struct Private {};                   ///< on a field: it is stored only if one of the next two asks for it
struct SerializeField {};            ///< on a private field: it is stored
struct SerializePrivateVariables {}; ///< on a class: the private fields that it declares itself are stored
struct Serializable {};              ///< on a plain class or struct: fields of this type are stored

/// Every script class has a function `static void Describe(Description<T>&)`, and so has a struct that is stored. It
/// lists what is found by name, private or not: stored fields, bound properties, messages. Attributes come last.
///     void Lamp::Describe(Description<Lamp>& type) {
///         type.Class<ScriptBehaviour>("Game.Lamp", DisallowMultipleComponent());
///         type.Field("label", &Lamp::label);
///         type.Field("m_Hits", &Lamp::m_Hits, SerializeField()); // private, but stored
///         type.Field("m_Heat", &Lamp::m_Heat, Private());        // found by name, not stored
///         type.Property("lit", &Lamp::lit, &Lamp::SetLit);
///         type.Method("OnHit", &Lamp::OnHit);
///     }
template <class T> class Description {
public:
    explicit Description(Type& type) : m_Type(type) {}

    template <class Base, class... A> void Class(const char* fullName, A... attributes);
    template <class... A> void Struct(const char* fullName, A... attributes); ///< also for an interface
    template <class Interface> void Implements();

    template <class M, class... A> void Field(const char* name, M T::*field, A... attributes);
    template <class G, class S, class... A> void Property(const char* name, G T::*get, S T::*set, A... attributes);
    template <class G, class... A> void Property(const char* name, G T::*get, A... attributes); ///< for reading only
    template <class S, class... A>
    void Property(const char* name, std::nullptr_t, S T::*set, A... attributes); ///< for writing only
    /// An overloaded method tells its signature: Method<void(int)>("Hit", &Door::Hit).
    template <class S, class... A> void Method(const char* name, S T::*method, A... attributes);
    template <class R, class... P, class... A> void Method(const char* name, R (*staticMethod)(P...), A... attributes);

    /// For a class with static variables: gives them their first values again whenever the engine ends.
    ///     type.ResetStatics([] { s_LitLamps.Clear(); });
    void ResetStatics(void (*reset)()) { m_Type.resetStatics = reset; }

private:
    Type& m_Type;
};

/// Lists the names of an enum, in a function declared beside it: void Describe(EnumDescription<Mode>&).
template <class T> struct EnumDescription {
    void Enum(const char* fullName, std::initializer_list<std::pair<const char*, T>> values);
    Type& type;
};

/// Makes classes known by name. Each folder of scripts has one function that calls this for all of its classes.
template <class... T> void RegisterTypes() { (TypeOf<T>(), ...); }

} // namespace Script
#include "ScriptCore/Inside/Reflection.h"
