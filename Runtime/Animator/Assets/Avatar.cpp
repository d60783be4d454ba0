#include "Runtime/Animator/Assets/Avatar.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Avatar::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    m_Avatar.Transfer(transfer, "m_AvatarSize", "m_Avatar");
    transfer.Transfer(m_TOS, "m_TOS");
}
IMPLEMENT_TRANSFER(Avatar)

void Avatar::SetConstant(kinetra::OwnedConstant<kinetra::AvatarConstant> constant, StringTable paths) {
    NotifyUsers();
    m_Avatar = std::move(constant);
    m_TOS = std::move(paths);
}

bool Avatar::IsHuman() const { return m_Avatar && m_Avatar->HasHuman(); }

void Avatar::NotifyUsers() { m_Users.SendMessageToAll(kOnDidModifyAvatar()); }

void Avatar::CheckConsistency() {
    if (!m_Avatar) return;
    RepairHumanIndexArrays(*m_Avatar, m_Avatar.GetAllocator());
    if (const char* fault = FindFault(*m_Avatar)) {
        ReportErrorAbout(GetInstanceID(), "The avatar '%s' is damaged, and animators do without it: %s.", GetName(),
                         fault);
        NotifyUsers();
        m_Avatar.Release();
    }
}

void Avatar::ReleaseMainThreadResources() {
    NotifyUsers();
    m_Users.Clear();
    m_Avatar.Release();
}
