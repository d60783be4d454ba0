#pragma once
#include "Runtime/Objects/Loading/AsyncOperation.h"

/// Work for the preload manager.
class PreloadManagerOperation : public AsyncOperation {
public:
    virtual void RunOnLoadingThread() = 0;
    virtual bool NeedsMainThreadStep() { return false; } // asked afterwards
    virtual void FinishOnMainThread() {}                 // only then, and once activation is allowed
    virtual bool IsSynchronous() { return false; }       // the next frame waits until it is done
};
