#pragma once
#include <coroutine>
#include <exception>
#include <string>

#include "ScriptCore/Coroutine.h"

/// The state that all copies of a Coroutine share.
struct Script::CoroutineRun {
    void End(); ///< destroys the local variables; the coroutine can't go on

    int references = 0;
    std::coroutine_handle<> frame; ///< null once it has ended
    bool isInStep = false;         ///< its code is running now
    Yield yielded;
    std::exception_ptr error;

    // The object whose method it is; null once the coroutine has ended.
    ObjectRecord* object = nullptr;
    AnyRef self; ///< keeps a plain object alive, until the coroutine ends or the engine stops it
    CoroutineRun *previous = nullptr, *next = nullptr; ///< the object's coroutines form a list

    // For the engine, which runs the coroutine.
    AnyRef owner;           ///< the component it runs on; null before it starts and after it stops
    std::string methodName; ///< set when it was started by name
    size_t place = 0;       ///< its index in the component's list of coroutines
    Coroutine waiting;      ///< resumed when this one ends
};

struct Script::Coroutine::promise_type {
    promise_type() = default;
    /// C++ passes the arguments of the coroutine, the method's object first. g++ 12 deduces a reference for that one.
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
