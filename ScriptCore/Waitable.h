#pragma once
#include <functional>

#include "ScriptCore/Ref.h"

namespace Script {

/// An operation that a coroutine can wait for: loading, a web request.
class Waitable : public ScriptObject {
public:
    enum Answer { Later, NextFrame, Never };
    /// Tells when the waiting coroutine goes on. Only with the answer Later is resume called, once the operation ends.
    /// An empty resume cancels the one before.
    virtual Answer WhenDone(std::function<void()> resume) = 0;
};

} // namespace Script
