#include "Runtime/Scripting/Coroutines.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptLog.h"
#include <cassert>

using Script::Coroutine;
using Script::Waitable;
using Script::Yield;

/// Opens a behaviour's list of coroutines to the functions below.
class RunningCoroutines {
public:
    static std::vector<Coroutine>& Of(ScriptBehaviour& behaviour) { return behaviour.m_Coroutines; }
};

static ScriptBehaviour* BehaviourOf(const Coroutine& routine) { // null once it was stopped or has ended
    return Unwrap<ScriptBehaviour>(routine->owner);
}

/// For a routine that has stopped or ended: releases the objects that it keeps alive.
static void LetGo(const Coroutine& routine) {
    if (routine.IsDone()) routine->End();
    routine->yielded = {};
    routine->self = nullptr;
}

/// Adds the routine to those that the behaviour runs.
static void Link(ScriptBehaviour& behaviour, const Coroutine& routine) {
    auto& running = RunningCoroutines::Of(behaviour);
    routine->owner = behaviour.GetScriptingObject();
    routine->place = running.size();
    running.push_back(routine);
    routine->self = Script::AnyRef(routine->object);
}

/// Removes the routine from that list, where the last one takes its place. The caller passes a copy, not the element.
static void Unlink(ScriptBehaviour& behaviour, const Coroutine& routine) {
    auto& running = RunningCoroutines::Of(behaviour);
    const size_t place = routine->place;
    const Yield awaited = std::exchange(routine->yielded, {});
    if (awaited.routine != nullptr && awaited.routine->waiting == routine) awaited.routine->waiting = nullptr;
    routine->owner = nullptr;
    routine->waiting = nullptr;
    running.back()->place = place;
    std::swap(running[place], running.back());
    running.pop_back();
    if (awaited.operation) awaited.operation->WhenDone(nullptr);
    if (!routine->isInStep) LetGo(routine);
}

static void Run(Coroutine routine);
static void Continue(Object*, void* run) { Run(Coroutine(static_cast<Script::CoroutineRun*>(run))); }

/// Queues the next step by what the routine has yielded. Returns true when that step runs at once.
static bool Schedule(ScriptBehaviour& behaviour, const Coroutine& routine) {
    auto later = [&](unsigned modes, double delay = 0) { // the behaviour's list keeps the routine alive until then
        GetDelayedCallManager().QueueDelayedCall(Continue, behaviour, routine.operator->(), nullptr, modes, delay);
    };
    constexpr unsigned kNextFrame = kRunInUpdate | kWaitForNextFrame;
    Yield& yielded = routine->yielded;
    switch (yielded.until) {
    case Yield::NextFrame: later(kNextFrame); break;
    case Yield::Seconds: { // a loop that waits for 0 seconds steps after Update, and not again after LateUpdate
        const bool hasSteppedInUpdate = GetDelayedCallManager().IsInPass(kRunInUpdate);
        later(hasSteppedInUpdate && yielded.seconds <= 0 ? kNextFrame : kRunInUpdate, yielded.seconds);
        break;
    }
    case Yield::FixedUpdate: later(kRunInFixedUpdate); break;
    case Yield::EndOfFrame: later(kRunAfterRendering); break;
    case Yield::Routine: {
        const Coroutine& awaited = yielded.routine;
        if (awaited.IsDone()) return true;
        if (!BehaviourOf(awaited)) // never started, or stopped: the same as yielding any other value
            later(kNextFrame);
        else if (awaited->waiting != nullptr)
            ReportErrorAbout(behaviour.GetInstanceID(), "Another coroutine is already waiting for this coroutine!\n"
                                                        "Currently only one coroutine can wait for another coroutine!");
        else
            awaited->waiting = routine;
        break;
    }
    case Yield::Operation: {
        const auto awaited = std::exchange(yielded.operation, nullptr);
        const auto answer = awaited ? awaited->WhenDone(ResumeCoroutine{routine, awaited}) : Waitable::NextFrame;
        if (answer == Waitable::Later) yielded.operation = awaited;
        if (answer == Waitable::NextFrame) later(kNextFrame);
        break;
    }
    }
    return false;
}

/// Runs the routine's next step. When that was the last one, the routine that waits for it goes on.
static void Run(Coroutine routine) {
    while (routine != nullptr) {
        ScriptBehaviour* behaviour = BehaviourOf(routine);
        if (!behaviour) return;
        Coroutine next;
        try {
            ScriptCallScope scope;
            const bool more = routine.MoveNext();
            behaviour = BehaviourOf(routine);
            if (!behaviour) return LetGo(routine); // it stopped itself
            if (more) {
                if (!Schedule(*behaviour, routine)) return;
                continue;
            }
            next = routine->waiting;
        } catch (...) { // whoever waits for the routine does so for good
            LogScriptException(behaviour->GetInstanceID());
            behaviour = BehaviourOf(routine);
            if (!behaviour) return;
        }
        Unlink(*behaviour, routine);
        routine = next;
    }
}

void ResumeCoroutine::operator()() const {
    if (IsStillWaiting()) Run(routine);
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
    assert(IsMainThread());
    if (routine == nullptr) return nullptr; // the method returned the null result of another StartCoroutine
    if (!CanStartCoroutine(behaviour, methodName)) return nullptr;
    if (BehaviourOf(routine)) return routine; // it runs already
    routine->methodName = methodName;
    Link(behaviour, routine);
    if (!routine->isInStep) Run(routine); // otherwise it has restarted itself from within its own step, which goes on
    return routine.IsDone() ? nullptr : routine;
}

void StopCoroutine(ScriptBehaviour& behaviour, const Coroutine& routine) {
    if (BehaviourOf(routine) != &behaviour) return;
    GetDelayedCallManager().CancelMatchingCalls(
        behaviour, Continue, [](void* run, void* wanted) { return run == wanted; }, routine.operator->());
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
