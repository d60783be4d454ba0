#pragma once
#include <coroutine>
#include <exception>
#include <string>

#include "ScriptCore/Coroutine.h"

/// What all copies of a Coroutine share.
struct Script::CoroutineRun {
    void End(); ///< destroys its local variables

    int references = 0;
    std::coroutine_handle<> frame; ///< none once it has ended
    bool isInStep = false;
    Yield yielded;
    std::exception_ptr error;

    // the object whose method it is; none once it has ended
    ObjectRecord* object = nullptr;
    AnyRef self; ///< the same: a plain object lives as long, unless the engine has stopped the coroutine
    CoroutineRun *previous = nullptr, *next = nullptr; ///< among the object's

    // for the engine, which runs it
    AnyRef owner;           ///< the component it runs on; none before it starts and after it stops
    std::string methodName; ///< when it was started by name
    size_t place = 0;       ///< among the component's routines
    Coroutine waiting;      ///< goes on when this one ends
};

struct Script::Coroutine::promise_type {
    promise_type() = default;
    /// Takes the arguments of the method, its own object first. For that g++ 12 deduces a reference.
    template <class Self, class... A>
        requires std::derived_from<std::remove_cvref_t<Self>, ScriptObject>
    explicit promise_type(Self& self, A&...) : self(&self) {}
    Coroutine get_return_object();
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    std::suspend_always yield_value(Yield value) {
        run->yielded = std::move(value);
        return {};
    }
    void return_void() {}
    void unhandled_exception() { run->error = std::current_exception(); }

    const ScriptObject* self = nullptr;
    CoroutineRun* run = nullptr;
};

/// Arguments must live as long as the coroutine: only its own object may be a reference.
template <class... A> struct std::coroutine_traits<Script::Coroutine, A...> {
    static_assert(((!std::is_reference_v<A> ||
                    std::derived_from<std::remove_reference_t<A>, Script::ScriptObject>)&&...),
                  "a coroutine takes its arguments by value, and is a method, not a lambda");
    using promise_type = Script::Coroutine::promise_type;
};
