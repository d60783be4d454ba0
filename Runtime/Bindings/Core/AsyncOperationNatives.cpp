#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/Loading/AsyncOperation.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptingManager.h"
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptCore/Exception.h"

namespace Api = UlmarEngine;
using Script::Waitable;
using Resume = std::function<void()>;

static AsyncOperation& OperationOf(const Api::AsyncOperation* self) {
    if (!self->m_Ptr) throw Script::NullReferenceException("GetRef");
    return *static_cast<AsyncOperation*>(self->m_Ptr);
}
static void Release(Api::AsyncOperation* self) { OperationOf(self).Release(); }

static Waitable::Answer CallWhenDone(Api::AsyncOperation* self, Resume resume) {
    AsyncOperation& operation = OperationOf(self);
    if (!resume) {
        operation.CleanupCompletionCallback();
        return Waitable::Never;
    }
    if (operation.IsDone()) return Waitable::NextFrame;
    if (operation.HasCompletionCallback()) {
        ReportError("This asynchronous operation is already being yielded from another coroutine. An asynchronous "
                    "operation can only be yielded once.");
        return Waitable::NextFrame;
    }
    // The callback needs an object that outlives the wait; resume itself checks whether the coroutine still waits.
    operation.SetCompletionCallback([](Object*, void* userData) { (*static_cast<Resume*>(userData))(); },
                                    &GetScriptingManager(), new Resume(std::move(resume)),
                                    [](void* userData) { delete static_cast<Resume*>(userData); });
    return Waitable::Later;
}

void BindAsyncOperationNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.AsyncOperation::InternalDestroy", Release);
    binder.Bind("UlmarEngine.AsyncOperation::WhenDone", CallWhenDone);
}
