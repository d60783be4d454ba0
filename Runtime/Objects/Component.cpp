#include "Runtime/Objects/Component.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Component::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    if (!(transfer.flags & kWithoutGameObjectLinks)) transfer.Transfer(m_GameObject, "m_GameObject", kStrongReference);
}
IMPLEMENT_TRANSFER(Component)

const char* Component::GetName() const { return m_GameObject ? m_GameObject->GetName() : ""; }
void Component::SetName(const char* name) {
    if (m_GameObject) m_GameObject->SetName(name);
}

bool Component::IsOfType(ComponentType type) const {
    return ClassRegistry::IsDerivedFrom(GetClassID(), type.classID) &&
           (!type.script || (IScripting::installed && IScripting::installed->IsScriptOfType(*this, *type.script)));
}
