#pragma once
#include "Runtime/Objects/Loading/DependencyList.h"
#include "Runtime/Objects/NamedObject.h"

/// Base of what controllers play. Its users get kOnDidModifyMotion when it is read again or destroyed.
class Motion : public NamedObject {
    ENGINE_CLASS(Motion, NamedObject, 207)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Animation;
    void AddObjectUser(DependencyList& user) { DependencyList::LinkBothWays(m_ObjectUsers, user); }

protected:
    DependencyList m_ObjectUsers{this};
};
