#pragma once
#include <functional>

#include "ScriptCore/Ref.h"

namespace Script {

/// Something that ends later (an engine operation, a web request), for a coroutine to wait for.
class Waitable : public ScriptObject {
public:
    enum Answer { Later, NextFrame, Never };
    /// resume is called only after the answer Later. An empty one takes the place of the last: no one waits any more.
    virtual Answer WhenDone(std::function<void()> resume) = 0;
};

} // namespace Script
