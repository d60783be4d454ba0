#pragma once
#include "SaveKit/Format/Shape.h"

namespace UlmarEngine::SaveKit {

/// A name for each kind of collection, for a class that has `template <class C> C Load(const String& tag) const`.
template <class Source> class NamedLoads {
public:
    template <class T> Array<T> LoadArray(const String& tag) const { return LoadAs<Array<T>>(tag); }
    template <class T> Array2D<T> Load2DArray(const String& tag) const { return LoadAs<Array2D<T>>(tag); }
    template <class K, class V> Dictionary<K, V> LoadDictionary(const String& tag) const {
        return LoadAs<Dictionary<K, V>>(tag);
    }
    template <class T> List<T> LoadList(const String& tag) const { return LoadAs<List<T>>(tag); }
    template <class T> HashSet<T> LoadHashSet(const String& tag) const { return LoadAs<HashSet<T>>(tag); }
    template <class T> Queue<T> LoadQueue(const String& tag) const { return LoadAs<Queue<T>>(tag); }
    template <class T> Stack<T> LoadStack(const String& tag) const { return LoadAs<Stack<T>>(tag); }

private:
    template <class C> C LoadAs(const String& tag) const {
        return static_cast<const Source*>(this)->template Load<C>(tag);
    }
};

} // namespace UlmarEngine::SaveKit
