#include "Runtime/GfxDevice/Properties/BindableTexture.h"
#include "Runtime/GfxDevice/Properties/TexEnv.h"

void BindableTexture::AttachPropertyBinding(ShadeWork::TexEnv& slot) {
    slot.texture = this;
    slot.bindingIndex = m_Slots.size();
    m_Slots.push_back(&slot);
}

void BindableTexture::DetachPropertyBinding(ShadeWork::TexEnv& slot) {
    m_Slots[slot.bindingIndex] = m_Slots.back();
    m_Slots[slot.bindingIndex]->bindingIndex = slot.bindingIndex;
    m_Slots.pop_back();
    slot.texture = nullptr;
    slot.bindingIndex = 0;
}

void BindableTexture::DetachAllPropertyBindings() {
    while (!m_Slots.empty()) DetachPropertyBinding(*m_Slots.back());
}
