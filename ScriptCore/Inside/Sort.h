#pragma once
#include <vector>

namespace Script {

/// The indices 0 to count - 1 in stable sorted order; compare returns a number below, at or above 0.
std::vector<int> SortedOrder(int count, int (*compare)(void* context, int a, int b), void* context);

template <class C> std::vector<int> SortedOrder(int count, C compare) {
    return SortedOrder(
        count, [](void* context, int a, int b) { return (*static_cast<C*>(context))(a, b); }, &compare);
}

} // namespace Script
