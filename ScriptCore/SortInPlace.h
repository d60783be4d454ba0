#pragma once
#include "ScriptCore/List.h"

namespace Script {

/// List::Sort for short lists that are sorted every frame: these are sorted without allocating memory.
template <class T, class C> void SortInPlace(List<T>& list, C compare) {
    constexpr int kMostForInsertionSort = 32;
    if (list.Count() > kMostForInsertionSort) return list.Sort(compare);
    for (int sorted = 1; sorted < list.Count(); ++sorted)
        for (int i = sorted; i > 0 && compare(list[i - 1], list[i]) > 0; --i) std::swap(list[i - 1], list[i]);
}

} // namespace Script
