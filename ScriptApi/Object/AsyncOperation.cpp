/*
 * Ties an engine operation to a script object that owns one reference to it, and passes on the
 * callback that resumes a waiting coroutine.
 */
#include "ScriptApi/Object/AsyncOperation.h"

namespace UlmarEngine {
namespace {
Native<void(AsyncOperation*)> internalDestroy{"UlmarEngine.AsyncOperation::InternalDestroy"};
Native<Waitable::Answer(AsyncOperation*, std::function<void()>)> whenDone{"UlmarEngine.AsyncOperation::WhenDone"};
} // namespace

void AsyncOperation::Describe(Description<AsyncOperation>& type) {
    type.Class<ScriptObject>("UlmarEngine.AsyncOperation");
}
AsyncOperation::~AsyncOperation() {
    // An object built without an operation has nothing to give back.
    if (m_Ptr) internalDestroy(this);
}
Waitable::Answer AsyncOperation::WhenDone(std::function<void()> resume) { return whenDone(this, std::move(resume)); }

} // namespace UlmarEngine
