#pragma once
#include <utility>

/// For static objects that are used until the process is gone, by the destructors of others.
template <class T> union NeverDestroyed {
    template <class... Args> constexpr explicit NeverDestroyed(Args&&... args) : value(std::forward<Args>(args)...) {}
    ~NeverDestroyed() {}
    T value;
};
