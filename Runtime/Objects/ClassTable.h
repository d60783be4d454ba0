#pragma once
#include "Runtime/Objects/ClassRegistry.h"

namespace ClassRegistry {
/// Classes are numbered so that a class and everything derived from it form one run.
struct Run {
    uint16_t first = 0xffff, count = 0;
};
extern Run runs[4096];
} // namespace ClassRegistry
