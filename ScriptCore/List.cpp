#include "ScriptCore/List.h"

#include "ScriptCore/Exception.h"

namespace Script {

int ThrowIndexOutOfRange() { throw IndexOutOfRangeException(); }

// Bottom-up merge sort. Unlike std::sort it stays inside the range even when compare contradicts itself.
std::vector<int> SortedOrder(int count, int (*compare)(void* context, int a, int b), void* context) {
    std::vector<int> from(static_cast<size_t>(count)), to(from.size());
    for (int i = 0; i < count; ++i) from[size_t(i)] = i;
    for (size_t run = 1; run < from.size(); run *= 2, from.swap(to))
        for (size_t start = 0; start < from.size(); start += 2 * run) {
            size_t middle = std::min(start + run, from.size()), end = std::min(middle + run, from.size());
            for (size_t left = start, right = middle, at = start; at < end; ++at) {
                bool takeRight = left == middle || (right < end && compare(context, from[left], from[right]) > 0);
                to[at] = from[takeRight ? right++ : left++];
            }
        }
    return from;
}

} // namespace Script
