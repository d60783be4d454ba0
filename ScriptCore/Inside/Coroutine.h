#pragma once
#include <coroutine>
#include <exception>
#include <string>

#include "ScriptCore/Coroutine.h"

struct Script::Coroutine::promise_type {
    promise_type() = default;
    /// Takes the arguments of the method, its own object first.
    template <std::derived_from<ScriptObject> Self, class... A>
    explicit promise_type(Self& self, A&...) : self(&self) {}
    Coroutine get_return_object() { return Coroutine(this); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    std::suspend_always yield_value(Yield value) {
        yielded = std::move(value);
        return {};
    }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }

    int references = 0;
    Yield yielded;
    std::exception_ptr error;

    // for the engine, which runs it
    AnyRef self;            ///< the object whose method it is; none once it has ended
    AnyRef owner;           ///< the component it runs on; none before it starts and after it stops
    std::string methodName; ///< when it was started by name
    size_t place = 0;       ///< among the component's routines
    Coroutine waiting;      ///< goes on when this one ends
};

/// Arguments must live as long as the coroutine: only its own object may be a reference.
template <class... A> struct std::coroutine_traits<Script::Coroutine, A...> {
    static_assert(((!std::is_reference_v<A> ||
                    std::derived_from<std::remove_reference_t<A>, Script::ScriptObject>)&&...),
                  "a coroutine takes its arguments by value, and is a method, not a lambda");
    using promise_type = Script::Coroutine::promise_type;
};
