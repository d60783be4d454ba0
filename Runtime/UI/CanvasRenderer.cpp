#include "Runtime/UI/CanvasRenderer.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture.h"
#include "Runtime/Transfer/Transfer.h"
#include "Runtime/UI/Canvas.h"
#include "Runtime/UI/CanvasGroup.h"
#include "Runtime/UI/CanvasSpace.h"
#include <cassert>

namespace UI {

template <class Kind> void CanvasRenderer::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(CanvasRenderer)

void CanvasRenderer::CheckConsistency() { InvalidateOwnList(); }

void CanvasRenderer::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (!IsActive()) return;
    if (!m_Canvas)
        InvalidateListOfCanvasAbove();
    else if (m_DirtyFlags)
        MarkDirty(m_DirtyFlags); // changes made while the renderer was inactive
}

void CanvasRenderer::ReleaseMainThreadResources() {
    Unregister();
    Clear();
}

// ---- what it draws

void CanvasRenderer::SetColor(const ColorRGBAf& color) {
    m_Color = color;
    MarkDirty(kColorChanged);
}

void CanvasRenderer::SetVertices(std::span<const UIVertex> vertices) {
    vertices = vertices.first(vertices.size() - vertices.size() % kVerticesPerQuad);
    m_Vertices.assign(vertices.begin(), vertices.end());
    if (vertices.empty()) m_Vertices.shrink_to_fit();
    m_LocalBounds = {};
    for (const UIVertex& vertex : vertices) m_LocalBounds.Encapsulate(vertex.position);
    MarkDirty(kVerticesChanged);
}

void CanvasRenderer::SetMaterial(const Material* material, const Texture* texture) {
    const InstanceID materialID = material ? material->GetInstanceID() : 0;
    const InstanceID textureID = texture ? texture->GetInstanceID() : 0;
    const bool isNewMaterial = materialID != m_MaterialID.GetInstanceID();
    if (!isNewMaterial && textureID == m_TextureID) return;
    m_MaterialID.SetInstanceID(materialID);
    m_TextureID = textureID;
    if (isNewMaterial) UpdateStencilMaterials();
    MarkDirty(kMaterialChanged);
}

void CanvasRenderer::Clear() {
    SetVertices({});
    SetColor({1, 1, 1, 1});
    SetMaterial(nullptr, nullptr);
}

// ---- masks

void CanvasRenderer::SetIsMask(bool isMask) {
    if (std::exchange(m_IsMask, isMask) == isMask) return;
    UpdateStencilMaterials();
    InvalidateOwnList(); // a mask has two elements, others have one
}

static constinit StaticPropertyName s_Stencil("_Stencil"), s_StencilOp("_StencilOp"), s_ColorMask("_ColorMask");
static constinit StaticPropertyName s_StencilReadMask("_StencilReadMask"), s_StencilWriteMask("_StencilWriteMask");

void CanvasRenderer::UpdateStencilMaterials() {
    DeleteSingleObject(std::exchange(m_StencilPushMaterialID, PPtr<Material>(0)));
    DeleteSingleObject(std::exchange(m_StencilPopMaterialID, PPtr<Material>(0)));
    Material* material = m_IsMask ? m_MaterialID.Deref() : nullptr;
    if (!material) return;

    constexpr float kStencilZero = 1, kStencilReplace = 2; // values of StencilOp
    Material* push = Material::CreateMaterialCopy(*material, kHideAndDontSave);
    Material* pop = Material::CreateMaterialCopy(*material, kHideAndDontSave);
    m_StencilPushMaterialID = push;
    m_StencilPopMaterialID = pop;
    if (push->HasProperty(s_StencilOp)) push->SetFloat(s_StencilOp, kStencilReplace);
    pop->SetFloat(s_StencilOp, kStencilZero);
    pop->SetFloat(s_ColorMask, 0);
    if (!material->HasProperty(s_Stencil)) return;

    const int outerBits = FloatToInt<uint8_t>(material->GetFloat(s_Stencil));
    const int ownBit = outerBits + 1, allBits = outerBits | ownBit;
    for (auto [copy, readMask] : {std::pair{push, outerBits}, {pop, allBits}}) {
        copy->SetFloat(s_Stencil, float(allBits));
        if (copy->HasProperty(s_StencilReadMask)) copy->SetFloat(s_StencilReadMask, float(readMask));
        if (copy->HasProperty(s_StencilWriteMask)) copy->SetFloat(s_StencilWriteMask, float(ownBit));
    }
}

// ---- its place in a canvas

void CanvasRenderer::InvalidateOwnList() {
    if (m_Canvas) m_Canvas->GetRenderData().needsRebuildList = true;
}
void CanvasRenderer::InvalidateListOfCanvasAbove() {
    if (auto* canvas = static_cast<Canvas*>(GetGameObject()->FindComponentInParents(Canvas::kClassID)))
        canvas->GetRenderData().needsRebuildList = true;
}

static int AppendElement(CanvasRenderData& data, CanvasRenderer* renderer) {
    data.elements.emplace_back();
    data.renderers.push_back(renderer);
    return int(data.elements.size()) - 1;
}

void CanvasRenderer::RegisterInCanvas(Canvas& canvas) {
    Unregister();
    m_Canvas = &canvas;
    m_MainSlot = AppendElement(canvas.GetRenderData(), this);
    MarkDirty(kAllChanged);
}
void CanvasRenderer::RegisterStencilPop() {
    assert(m_Canvas && m_IsMask);
    m_PopSlot = AppendElement(m_Canvas->GetRenderData(), this);
}

void CanvasRenderer::Unregister() {
    if (!m_Canvas) return;
    InvalidateOwnList();
    for (int* slot : {&m_MainSlot, &m_PopSlot})
        if (*slot != kNoSlot) m_Canvas->GetRenderData().renderers[size_t(std::exchange(*slot, kNoSlot))] = nullptr;
    m_DirtyNode.Leave();
    m_Canvas = nullptr;
}

void CanvasRenderer::OnTransformChanged(int changes) {
    if (changes & kParentChanged) InvalidateListOfCanvasAbove();
    if (changes & (kParentChanged | kSiblingOrderChanged)) InvalidateOwnList();
    MarkDirty(kMayHaveMoved);
    const bool snapsToPixels =
        m_Canvas && m_Canvas->GetPixelPerfect() && m_Canvas->GetRenderMode() != RenderMode::WorldSpace;
    if (snapsToPixels && changes & (kPositionChanged | kRotationChanged | kScaleChanged))
        SendMessageToGameObject(kOnRectTransformDimensionsChange()); // makes the graphic snap its vertices again
}

// ---- changes

void CanvasRenderer::MarkDirty(int changes) {
    m_DirtyFlags |= uint8_t(changes);
    if (m_Canvas && !m_DirtyNode.IsInList()) m_Canvas->GetRenderData().dirtyRenderers.Add(m_DirtyNode);
}

void CanvasRenderer::SyncToCanvas(CanvasSpace& space) {
    assert(m_Canvas && m_MainSlot != kNoSlot);
    m_DirtyNode.Leave();
    CanvasRenderData& data = m_Canvas->GetRenderData();
    CanvasRenderElement& element = data.elements[size_t(m_MainSlot)];
    const Transform& transform = *GetGameObject()->GetTransform();

    if (!IsActive()) { // changes are kept until the renderer is active again
        data.needsRebatch |= element.IsDrawn();
        element.vertices = {};
        m_DirtyFlags |= kVerticesChanged;
    } else {
        const int changes = std::exchange(m_DirtyFlags, 0);
        if (changes & kMayHaveMoved) {
            const Matrix4x4f matrix = space.GetMatrixOf(transform);
            if (changes == kMayHaveMoved && matrix == element.matrix) return;
            element.matrix = matrix;
        }
        if (changes & kAlphaChanged)
            element.alpha = GetAccumulatedGroupAlpha(transform, &space.GetCanvasTransform(), 1);
        if (changes & (kMayHaveMoved | kVerticesChanged) && !m_Vertices.empty())
            element.bounds = MinMaxAABB(TransformAABB(AABB(m_LocalBounds), element.matrix));
        element.vertices = m_Vertices;
        element.color = m_Color;
        element.materialID = (m_IsMask ? m_StencilPushMaterialID : m_MaterialID).GetInstanceID();
        element.textureID = m_TextureID;
        data.needsRebatch = true;
    }
    if (m_PopSlot == kNoSlot) return;
    CanvasRenderElement& pop = data.elements[size_t(m_PopSlot)] = element;
    pop.materialID = m_StencilPopMaterialID.GetInstanceID();
}

} // namespace UI
