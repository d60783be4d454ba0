#pragma once
#include <utility>

/// For static objects that the destructors of other statics still use: its own destructor never runs.
template <class T> union NeverDestroyed {
    template <class... Args> constexpr explicit NeverDestroyed(Args&&... args) : value(std::forward<Args>(args)...) {}
    ~NeverDestroyed() {}
    T value;
};
