#pragma once
#include "ScriptCore/Type.h"

namespace Script {

/// A list with several owners, or one whose absence differs from emptiness. It is never stored in files.
///     Ref<SharedList<int32_t>> scores = New<SharedList<int32_t>>();
///     if (scores) scores->items.Add(7);
template <class T> class SharedList : public ScriptObject {
public:
    static void Describe(Description<SharedList>& type) { type.template Class<ScriptObject>(""); }
    explicit SharedList(List<T> first = {}) : items(std::move(first)) { RegisterTypes<SharedList>(); }

    List<T> items;
};

} // namespace Script
