#pragma once
#include <functional>

#include "ScriptCore/Ref.h"

namespace Script {

/// Something that ends later (an engine operation, a web request), for a coroutine to wait for.
class Waitable : public ScriptObject {
public:
    enum Answer { Later, NextFrame, Never };
    virtual Answer WhenDone(std::function<void()> resume) = 0; ///< resume is called only after the answer Later
};

} // namespace Script
