#include "Runtime/Terrain/GeneratedTexture.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Textures/Texture2D.h"
#include <cassert>

Texture2D* GeneratedTexture::Get() const { return m_Unregistered ? m_Unregistered : m_Registered.Get(); }

Texture2D& GeneratedTexture::GetOrCreate() {
    if (Texture2D* texture = Get()) return *texture;
    m_Unregistered = static_cast<Texture2D*>(ClassRegistry::CreateObject(Texture2D::kClassID, 0));
    m_Unregistered->ResetToDefaults();
    return *m_Unregistered;
}

void GeneratedTexture::Register() {
    if (!m_Unregistered) return;
    assert(IsMainThread());
    Object* texture = m_Unregistered;
    const ClassInfo& info = *ClassRegistry::FindClassInfo(Texture2D::kClassID);
    ObjectAccess::SetIdentity(*texture, info, ObjectAccess::NextRunTimeID());
    ObjectAccess::Register({&texture, 1});
    texture->SetHideFlags(kHideAndDontSave);
    m_Registered.Reset(std::exchange(m_Unregistered, nullptr));
}

void GeneratedTexture::Upload() {
    Register();
    Texture2D* texture = Get();
    if (!texture || !texture->HasPixels()) return;
    texture->AwakeAfterLoad(kAwakeFieldsWritten);
    texture->SetWrapMode(kTexWrapClamp);
}

void GeneratedTexture::Release() {
    Register(); // only registered objects can be destroyed
    m_Registered.Reset();
}

bool CanReadPixelsOnThisThread(const Texture2D& texture) { return IsMainThread() || texture.IsReadable(); }
