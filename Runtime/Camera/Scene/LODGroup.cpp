#include "Runtime/Camera/Scene/LODGroup.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include <cassert>

LODGroup::~LODGroup() {
    for (const Member& member : m_Members) member.renderer->SetLODGroup(nullptr);
}

void LODGroup::AddRenderer(Renderer& renderer, int level) {
    assert(level >= 0 && level < kMaxLODLevels);
    auto member = std::ranges::find(m_Members, &renderer, &Member::renderer);
    if (member == m_Members.end()) member = m_Members.insert(member, {&renderer, 0});
    member->levels |= uint8_t(1 << level);
    renderer.SetLODGroup(this);
}

void LODGroup::RemoveRendererFromLODGroup(Renderer& renderer) {
    if (std::erase_if(m_Members, [&](const Member& member) { return member.renderer == &renderer; }))
        renderer.SetLODGroup(nullptr);
}

uint8_t LODGroup::GetLODMaskForRenderer(const Renderer& renderer) const {
    const auto member = std::ranges::find(m_Members, &renderer, &Member::renderer);
    return member != m_Members.end() ? member->levels : 0;
}
