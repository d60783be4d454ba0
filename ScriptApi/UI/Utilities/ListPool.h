#pragma once
#include "ScriptApi/Object/Component.h"
#include "ScriptApi/UI/Utilities/ObjectPool.h"

namespace UlmarEngine {
class Canvas;
}

namespace UlmarEngine::UI {

/// Pool of scratch lists. Get returns an empty one. Main thread only.
template <class T> class ListPool {
public:
    static List<T>& Get() { return s_Pool.Get(); }
    static void Release(List<T>& list) { s_Pool.Release(list); }

private:
    static inline ObjectPool<List<T>> s_Pool{nullptr, [](List<T>& list) { list.Clear(); }};
};
using ComponentListPool = ListPool<Ref<Component>>;
using CanvasListPool = ListPool<Ref<Canvas>>;

/// Takes a list from the pool, and returns it at the end of the scope.
template <class T> class PooledList {
public:
    PooledList() = default;
    explicit PooledList(const List<T>& original) { m_List.assign(original.begin(), original.end()); }
    PooledList(const PooledList&) = delete;
    ~PooledList() { ListPool<T>::Release(m_List); }

    List<T>& operator*() const { return m_List; }
    List<T>* operator->() const { return &m_List; }
    auto begin() const { return m_List.begin(); }
    auto end() const { return m_List.end(); }

private:
    List<T>& m_List = ListPool<T>::Get();
};

} // namespace UlmarEngine::UI
