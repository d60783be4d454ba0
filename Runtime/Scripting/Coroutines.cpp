#include "Runtime/Scripting/Coroutines.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/DelayedCallManager.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "ScriptCore/Waitable.h"

using Script::Coroutine;
using Script::Waitable;
using Script::Yield;

class RunningCoroutines {
public:
    static std::vector<Coroutine>& Of(ScriptBehaviour& behaviour) { return behaviour.m_Coroutines; }
};

static ScriptBehaviour* BehaviourOf(const Coroutine& routine) { // null once it was stopped or has ended
    return Unwrap<ScriptBehaviour>(routine->owner);
}

static void Link(ScriptBehaviour& behaviour, const Coroutine& routine) {
    auto& running = RunningCoroutines::Of(behaviour);
    routine->owner = behaviour.GetScriptingObject();
    routine->place = running.size();
    running.push_back(routine);
    if (Script::ObjectRecord* self = routine->self.Record()) ++self->runningMethods;
}
static void Unlink(ScriptBehaviour& behaviour, const Coroutine& routine) {
    auto& running = RunningCoroutines::Of(behaviour);
    const size_t place = routine->place;
    if (const Coroutine& awaited = routine->yielded.routine; awaited != Coroutine() && awaited->waiting == routine)
        awaited->waiting = nullptr;
    routine->owner = nullptr;
    routine->waiting = nullptr;
    running.back()->place = place;
    std::swap(running[place], running.back());
    Script::AnyRef self = routine->self;
    if (self.Record()) --self.Record()->runningMethods;
    if (routine.IsDone()) routine->self = nullptr;
    Coroutine last = std::move(running.back()); // its locals may do anything when they go
    running.pop_back();
}

static void Run(Coroutine routine);
static void Continue(Object*, void* promise) {
    Run(static_cast<Coroutine::promise_type*>(promise)->get_return_object());
}

/// True when it goes on at once.
static bool Schedule(ScriptBehaviour& behaviour, const Coroutine& routine) {
    auto later = [&](unsigned modes, double delay = 0) { // the behaviour holds the routine until then
        GetDelayedCallManager().QueueDelayedCall(Continue, behaviour, &*routine.operator->(), nullptr, modes, delay);
    };
    constexpr unsigned kNextFrame = kRunInUpdate | kWaitForNextFrame;
    Yield& yielded = routine->yielded;
    switch (yielded.until) {
    case Yield::NextFrame: later(kNextFrame); break;
    case Yield::Seconds: later(kRunInUpdate, yielded.seconds); break;
    case Yield::FixedUpdate: later(kRunInFixedUpdate); break;
    case Yield::EndOfFrame: later(kRunAfterRendering); break;
    case Yield::Routine: {
        const Coroutine& awaited = yielded.routine;
        if (awaited.IsDone()) return true;
        if (!BehaviourOf(awaited)) // never started, or stopped: a value like any other
            later(kNextFrame);
        else if (awaited->waiting != Coroutine())
            ReportErrorAbout(behaviour.GetInstanceID(), "Another coroutine is already waiting for this coroutine!\n"
                                                        "Currently only one coroutine can wait for another coroutine!");
        else
            awaited->waiting = routine;
        break;
    }
    case Yield::Operation: {
        const auto resume = [routine, awaited = yielded.operation] {
            if (routine->yielded.operation == awaited) Run(routine); // else it was stopped and started again
        };
        if (yielded.operation && yielded.operation->WhenDone(resume) != Waitable::NextFrame) break;
        yielded = Yield::NextFrame;
        later(kNextFrame);
        break;
    }
    }
    return false;
}

/// While one is within a step, it can't be resumed: a routine that stops and starts itself goes on where it is.
class Step {
public:
    explicit Step(const Coroutine& routine) : m_Routine(routine), m_Outer(std::exchange(s_Innermost, this)) {}
    ~Step() { s_Innermost = m_Outer; }
    static bool IsUnderWay(const Coroutine& routine) {
        const Step* step = s_Innermost;
        while (step && step->m_Routine != routine) step = step->m_Outer;
        return step;
    }

private:
    static inline const Step* s_Innermost = nullptr;
    const Coroutine& m_Routine;
    const Step* const m_Outer;
};

static void Run(Coroutine routine) {
    while (routine != Coroutine()) {
        ScriptBehaviour* behaviour = BehaviourOf(routine);
        if (!behaviour) return;
        Coroutine next;
        try {
            ScriptCallScope scope;
            const Step step(routine);
            const bool more = routine.MoveNext();
            behaviour = BehaviourOf(routine);
            if (!behaviour) return; // it stopped itself
            if (more) {
                if (!Schedule(*behaviour, routine)) return;
                continue;
            }
            next = routine->waiting;
        } catch (...) {
            LogScriptException(behaviour->GetInstanceID());
            behaviour = BehaviourOf(routine);
            if (!behaviour) return;
        }
        Unlink(*behaviour, routine);
        routine = next;
    }
}

bool CanStartCoroutine(ScriptBehaviour& behaviour, std::string_view methodName) {
    if (behaviour.IsActive()) return true;
    std::string name = methodName.empty() ? "" : "'" + std::string(methodName) + "' ";
    ReportErrorAbout(behaviour.GetInstanceID(),
                     "Coroutine %scouldn't be started because the the game object '%s' is inactive!", name.c_str(),
                     behaviour.GetName());
    return false;
}

Coroutine StartCoroutine(ScriptBehaviour& behaviour, const Coroutine& routine, std::string_view methodName) {
    if (routine == Coroutine()) return nullptr; // a method passed on what StartCoroutine gave it
    if (!CanStartCoroutine(behaviour, methodName)) return nullptr;
    if (BehaviourOf(routine)) return routine; // it runs already
    routine->methodName = methodName;
    Link(behaviour, routine);
    if (!Step::IsUnderWay(routine)) Run(routine);
    return routine.IsDone() ? nullptr : routine;
}

void StopCoroutine(ScriptBehaviour& behaviour, const Coroutine& routine) {
    if (BehaviourOf(routine) != &behaviour) return;
    GetDelayedCallManager().CancelMatchingCalls(
        behaviour, Continue, [](void* promise, void* wanted) { return promise == wanted; }, routine.operator->());
    Unlink(behaviour, Coroutine(routine));
}
void StopCoroutinesOfMethod(ScriptBehaviour& behaviour, std::string_view methodName) {
    if (methodName.empty()) return;
    for (const Coroutine& routine : std::vector<Coroutine>(RunningCoroutines::Of(behaviour)))
        if (routine->methodName == methodName) StopCoroutine(behaviour, routine);
}
void StopAllCoroutines(ScriptBehaviour& behaviour) {
    while (!RunningCoroutines::Of(behaviour).empty())
        StopCoroutine(behaviour, Coroutine(RunningCoroutines::Of(behaviour).back()));
}
