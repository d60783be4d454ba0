#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine::Brix {

/// Publishes a control as its class's `current` for the length of a block, so that handlers can ask who called them.
/// The previous one comes back afterwards, also when a handler throws.
///     const CurrentScope scope(current, this);
template <class T> class CurrentScope {
public:
    CurrentScope(Ref<T>& current, std::type_identity_t<T>* control)
        : mCurrent(current),
          mPrevious(std::exchange(current, control)) {}
    CurrentScope(const CurrentScope&) = delete;
    ~CurrentScope() { mCurrent = std::move(mPrevious); }

private:
    Ref<T>& mCurrent;
    Ref<T> mPrevious;
};

} // namespace UlmarEngine::Brix
