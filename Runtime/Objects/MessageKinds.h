#pragma once
// Included by Messages.h.
template <class P> constexpr int MessageKind() {
    if constexpr (std::is_pointer_v<P>) {
        using Class = std::remove_cv_t<std::remove_pointer_t<P>>;
        static_assert(sizeof(Class) > 0, "include the header of the class that the message carries");
        if constexpr (std::is_base_of_v<Object, Class>)
            return Class::kClassID ? Class::kClassID : 100003;
        else
            return 100006;
    } else
        return std::is_same_v<P, int> ? 100000 : std::is_same_v<P, bool> ? 100001 : 100002;
}
template <class... P> MessageCall Message<P...>::operator()(const P&... value) const {
    const void* values[] = {&value..., nullptr};
    return {*this, (MessageKind<P>() + ... + 0), values[0]};
}
