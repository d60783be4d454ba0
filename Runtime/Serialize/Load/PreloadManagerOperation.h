#pragma once
#include "Runtime/Objects/Loading/AsyncOperation.h"

/// An operation of the preload manager.
class PreloadManagerOperation : public AsyncOperation {
public:
    virtual void RunOnLoadingThread() = 0;
    virtual bool NeedsMainThreadStep() { return false; } // asked after RunOnLoadingThread
    virtual void FinishOnMainThread() {}                 // only if needed, once activation is allowed
    virtual bool IsSynchronous() { return false; }       // the next frame waits until it is done
};
