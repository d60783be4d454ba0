#include "ScriptCore/Inside/Coroutine.h"
#include "ScriptCore/Coroutine.h"

#include <cassert>

namespace Script {

Coroutine Coroutine::promise_type::get_return_object() {
    run = new CoroutineRun;
    run->frame = std::coroutine_handle<promise_type>::from_promise(*this);
    if (self) {
        run->object = &self->Record();
        run->self = AnyRef(run->object);
        run->next = std::exchange(run->object->methods, run);
        if (run->next) run->next->previous = run;
    }
    return Coroutine(run);
}

void CoroutineRun::End() {
    assert(!isInStep && "a running frame can't be destroyed");
    if (object) {
        (previous ? previous->next : object->methods) = next;
        if (next) next->previous = previous;
        object = nullptr;
    }
    const AnyRef last = std::move(self); // the local variables may use the object, so it is released after them
    if (frame) std::exchange(frame, nullptr).destroy();
}

bool ObjectRecord::EndMethods() {
    for (CoroutineRun* each = methods; each;) {
        if (each->owner.Record() || each->isInStep) {
            each = each->next;
            continue;
        }
        each->End();
        each = methods; // destructors of its variables may have changed the list
    }
    return !methods;
}

Coroutine::Coroutine(CoroutineRun* run) : m_Run(run) {
    if (run) ++run->references;
}
Coroutine::~Coroutine() {
    if (!m_Run || --m_Run->references) return;
    m_Run->End();
    delete m_Run;
}
bool Coroutine::IsDone() const {
    if (!m_Run || !m_Run->frame) return true;
    const ObjectRecord* self = m_Run->self.Record();
    return self && !self->object; // its object was a member of another object, which is gone
}
bool Coroutine::MoveNext() const {
    if (IsDone() || m_Run->isInStep) return false;
    const Coroutine run = *this; // the step may destroy all other handles, this one included
    run->yielded = {};
    run->isInStep = true;
    run->frame.resume();
    run->isInStep = false;
    if (run->frame.done()) run->End();
    if (run->error) std::rethrow_exception(std::exchange(run->error, nullptr));
    return !run.IsDone();
}

} // namespace Script
