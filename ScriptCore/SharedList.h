#pragma once
#include "ScriptCore/Type.h"

namespace Script {

/// A list that several owners keep, or whose absence means something else than emptiness. It is never stored.
///     Ref<SharedList<int32_t>> scores = New<SharedList<int32_t>>();
///     if (scores) scores->items.Add(7);
template <class T> class SharedList : public ScriptObject {
public:
    static void Describe(Description<SharedList>& type) { type.template Class<ScriptObject>(""); }
    explicit SharedList(List<T> first = {}) : items(std::move(first)) { RegisterTypes<SharedList>(); }

    List<T> items;
};

} // namespace Script
