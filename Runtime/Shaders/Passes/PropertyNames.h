#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Properties/PropertyRefs.h"
#include <algorithm>

namespace ShadeWork {
/// A few of the properties that materials can set, each once, in the order in which they were added.
class PropertyNames {
public:
    /// Passes over invalid and built-in names.
    void Add(FastPropertyName name) {
        if (name.IsValid() && !name.IsBuiltin() && !Contains(name)) m_Names.push_back(name);
    }
    void Add(const VectorPropertyRef& color) {
        for (FastPropertyName name : {color.name, color.x.name, color.y.name, color.z.name, color.w.name}) Add(name);
    }
    void Add(const PropertyNames& others) {
        for (FastPropertyName name : others) Add(name);
    }
    bool Contains(FastPropertyName name) const { return std::ranges::find(m_Names, name) != m_Names.end(); }
    bool IsEmpty() const { return m_Names.empty(); }

    const FastPropertyName* begin() const { return m_Names.data(); }
    const FastPropertyName* end() const { return m_Names.data() + m_Names.size(); }

private:
    Vector<FastPropertyName, MemLabel::Shader> m_Names;
};
} // namespace ShadeWork
