#pragma once
#include <utility>

namespace Script {

/// Raises a flag for the length of a block, and puts it back also when a handler throws.
class ScopedFlag {
public:
    explicit ScopedFlag(bool& flag) : mFlag(flag), mPrevious(std::exchange(flag, true)) {}
    ScopedFlag(const ScopedFlag&) = delete;
    ~ScopedFlag() { mFlag = mPrevious; }

private:
    bool& mFlag;
    bool mPrevious;
};

} // namespace Script
