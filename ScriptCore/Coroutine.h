#pragma once
#include "ScriptCore/Ref.h"

namespace Script {

/// A method that runs over several frames. It returns Coroutine and pauses with co_yield:
///     nullptr, WaitForSeconds(1), WaitForFixedUpdate(), WaitForEndOfFrame(), StartCoroutine(...), a Waitable
/// Copies share one run. When the last copy goes, the run ends where it has paused and its local variables are
/// destroyed. They never outlive the object whose method it is.
/// Inside a co_yield, g++ 12 destroys the result of a ?: twice and refuses a braced list of texts: put either into a
/// variable first.
class Coroutine {
public:
    struct promise_type;
    Coroutine() = default;
    Coroutine(std::nullptr_t) {}
    explicit Coroutine(CoroutineRun* run); ///< for the engine
    Coroutine(const Coroutine& other) : Coroutine(other.m_Run) {}
    Coroutine& operator=(Coroutine other) {
        std::swap(m_Run, other.m_Run);
        return *this;
    }
    ~Coroutine();

    bool IsDone() const;
    bool MoveNext() const; ///< runs to the next co_yield; false when it has ended, or is running already
    CoroutineRun* operator->() const { return m_Run; } ///< for the engine, which runs it
    bool operator==(const Coroutine& other) const = default;

private:
    CoroutineRun* m_Run = nullptr;
};

class Waitable; // Waitable.h

struct [[nodiscard]] Yield {
    enum Until { NextFrame, Seconds, FixedUpdate, EndOfFrame, Routine, Operation } until = NextFrame;
    float seconds = 0;
    Coroutine routine = {};
    Ref<Waitable> operation = {};
    Yield(Until until = NextFrame, float seconds = 0) : until(until), seconds(seconds) {}
    Yield(std::nullptr_t) {}
    Yield(Coroutine what) : until(what == Coroutine() ? NextFrame : Routine), routine(std::move(what)) {}
    template <std::derived_from<Waitable> T> Yield(Ref<T> what) : until(Operation), operation(std::move(what)) {}
};
inline Yield WaitForSeconds(float seconds) { return {Yield::Seconds, seconds}; }
inline Yield WaitForFixedUpdate() { return Yield::FixedUpdate; }
inline Yield WaitForEndOfFrame() { return Yield::EndOfFrame; }

} // namespace Script
#include "ScriptCore/Inside/Coroutine.h"
