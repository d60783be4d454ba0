#include "ScriptCore/Coroutine.h"

namespace Script {

using Handle = std::coroutine_handle<Coroutine::promise_type>;

Coroutine::Coroutine(promise_type* run) : m_Run(run) {
    if (run) ++run->references;
}
Coroutine::~Coroutine() {
    if (m_Run && --m_Run->references == 0) Handle::from_promise(*m_Run).destroy();
}
bool Coroutine::IsDone() const {
    if (!m_Run || Handle::from_promise(*m_Run).done()) return true;
    const ObjectRecord* self = m_Run->self.Record();
    return self && !self->object; // it was stopped, and its object has gone since
}
bool Coroutine::MoveNext() const {
    if (IsDone()) return false;
    const Coroutine run = *this; // it may drop its last handle, this one included
    run->yielded = {};
    Handle::from_promise(*run.m_Run).resume();
    if (run->error) std::rethrow_exception(std::exchange(run->error, nullptr));
    return !run.IsDone();
}

} // namespace Script
