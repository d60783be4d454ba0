#pragma once
// Included by Messages.h. Maps the type of a message's value to its kind.

struct Vector3f;

template <class P> constexpr int MessageKindOf() {
    if constexpr (std::is_same_v<P, Script::ScriptObject*>)
        return kScriptObjectMessage;
    else if constexpr (std::is_pointer_v<P>) {
        using Class = std::remove_cv_t<std::remove_pointer_t<P>>;
        static_assert(sizeof(Class) > 0, "include the header of the class that the message carries");
        if constexpr (std::is_base_of_v<Object, Class>) {
            static_assert(Class::kClassID != 0, "say which class of object");
            return Class::kClassID;
        } else if constexpr (requires { Class::kMessageKind; })
            return Class::kMessageKind;
        else
            return kRecordMessage;
    } else if constexpr (std::is_same_v<P, Vector3f>)
        return kVectorMessage;
    else
        return std::is_same_v<P, int> ? kIntMessage : std::is_same_v<P, bool> ? kBoolMessage : kFloatMessage;
}

template <class... P> MessageCall Message<P...>::operator()(const P&... value) const {
    const void* values[] = {&value..., nullptr};
    return {*this, (MessageKindOf<P>() + ... + 0), values[0]};
}
