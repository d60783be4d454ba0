// A draw call's own material: the shader variant for its clip regions, and their rectangles.
#include "ScriptApi/Graphics/MeshRenderer.h"
#include "ScriptApi/Math/Degrees.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixMath.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

using namespace FixedTexts;

// Takes the place of a division by zero where an edge has no softness. The larger the sharpness,
// the narrower the fade.
constexpr float kHardEdgeSharpness = 1000;
constexpr float kMostClipTilt = 0.001f; // the rotation about x or y, in degrees, that clipping tolerates
// The material is made at run time for one draw call, so it is neither saved with the scene nor
// open to changes in the inspector.
constexpr auto kDynamicMaterialFlags = HideFlags(int(HideFlags::DontSave) | int(HideFlags::NotEditable));

void UIDrawCall::SetRenderQueue(int queue) {
    if (mRenderQueue == queue) return;
    mRenderQueue = queue;
    // A new queue needs no rebuild. If there is no material yet, RebuildMaterial applies the
    // stored queue later.
    if (mDynamicMat) mDynamicMat->SetRenderQueue(queue);
}

void UIDrawCall::SetBaseMaterial(const Ref<Material>& material) {
    if (mMaterial == material) return;
    mMaterial = material;
    // Only marks the change, so that several setters in a row cost one rebuild, done by the next
    // UpdateMaterials.
    mRebuildMat = true;
}

void UIDrawCall::SetMainTexture(const Ref<Texture>& texture) {
    mTexture = texture;
    if (mDynamicMat) mDynamicMat->SetMainTexture(texture);
}

void UIDrawCall::SetShader(const Ref<Shader>& shader) {
    // Compared with the requested shader, because mShader may hold a clipped variant of it by now.
    if (mRequestedShader == shader) return;
    mShader = mRequestedShader = shader;
    mRebuildMat = true;
}

// The variant

/// Removes what marks the name of a clipped variant.
static String GetBaseShaderName(String name) {
    // The widgets' shader may itself be a clipped variant. Its marks have to go before FindVariant
    // adds its own, or the name would carry two sets of them. A name that ends in a space and a
    // digit from 1 to 9 loses these two characters.
    name = name.Replace(kEngineTextShader, kTextShader);
    const int length = name.Length();
    if (length > 2 && name[length - 2] == u' ' && name[length - 1] >= u'1' && name[length - 1] <= u'9')
        name = name.Remove(length - 2);
    if (name.IndexOf(kClipPrefix) == 0) name = name.Substring(String(kClipPrefix).Length());
    return name.Replace(kSoftClipSuffix, "").Replace(kTextureClipSuffix, "");
}

Ref<Shader> UIDrawCall::FindVariant(const String& baseName) {
    // With a texture mask there is one variant to look for, whatever the number of regions.
    if (mTextureClip) return Shader::Find(kClipPrefix + baseName + kTextureClipSuffix);
    if (mClipCount == 0) return Shader::Find(baseName);

    // With more regions than the shaders support, the innermost ones still clip.
    const String counted = baseName + kClipCountSeparator + Script::ToString(std::min(mClipCount, kMaxClipLevels));
    // The counted name is tried with the clip prefix, then without it. A single region may also
    // fall back on the soft clip shader, which takes its rectangle through other properties;
    // mLegacyShader makes OnWillRenderObject use those. If nothing matches, the result is null and
    // CreateMaterial takes the default shader.
    if (const Ref<Shader> hidden = Shader::Find(kClipPrefix + counted)) return hidden;
    if (const Ref<Shader> listed = Shader::Find(counted)) return listed;
    const Ref<Shader> legacy = mClipCount == 1 ? Shader::Find(baseName + kSoftClipSuffix) : nullptr;
    mLegacyShader = bool(legacy);
    return legacy;
}

void UIDrawCall::CreateMaterial() {
    // FindVariant reads the mask flag and the count and may set mLegacyShader, so all three are
    // settled before the call.
    mLegacyShader = false;
    mTextureClip = panel && panel->clipping() == Clipping::TextureMask;
    mClipCount = panel ? panel->clipCount() : 0;

    // A requested shader goes before that of the base material. With neither, the default shader's
    // name is used.
    const Ref<Shader> wanted = mRequestedShader || !mMaterial ? mRequestedShader : mMaterial->shader();
    const String baseName = GetBaseShaderName(wanted ? wanted->name() : kDefaultShader);
    mShader = FindVariant(baseName);
    if (!mShader) mShader = Shader::Find(kDefaultShader);

    if (mMaterial) {
        // A copy, so that the rectangles of this draw call don't end up in the base material,
        // which others may share.
        mDynamicMat = New<Material>(mMaterial);
        mDynamicMat->CopyPropertiesFromMaterial(mMaterial);
        for (const String& keyword : mMaterial->shaderKeywords()) mDynamicMat->EnableKeyword(keyword);
        if (mShader)
            mDynamicMat->SetShader(mShader);
        else if (mClipCount != 0)
            Debug::LogError(Format("{0} has no variant that clips to this many regions: {1}", baseName, mClipCount));
    } else {
        mDynamicMat = New<Material>(mShader);
    }
    mDynamicMat->SetName(kDynamicNamePrefix + (mMaterial ? mMaterial->name() : mShader->name()));
    mDynamicMat->SetHideFlags(kDynamicMaterialFlags);
}

Ref<Material> UIDrawCall::RebuildMaterial() {
    BrixTools::DestroyImmediate(mDynamicMat);
    CreateMaterial();
    // The queue and texture that the setters wrote to the old material went with it, so the stored
    // values are applied again. Without a texture of its own, a copy keeps the one from the base
    // material.
    mDynamicMat->SetRenderQueue(mRenderQueue);
    if (mTexture) mDynamicMat->SetMainTexture(mTexture);
    mRebuildMat = false;
    return mDynamicMat;
}

void UIDrawCall::UpdateMaterials() {
    if (!panel) return;
    const bool hasMask = panel->clipping() == Clipping::TextureMask;
    // Another number of regions or a change to or from a mask needs another shader, and so a new
    // material. A region that merely moves doesn't: its rectangle is written before each
    // rendering.
    if (mRebuildMat || !mDynamicMat || mClipCount != panel->clipCount() || mTextureClip != hasMask) RebuildMaterial();
    if (mRenderer && mRenderer->sharedMaterial() != mDynamicMat) mRenderer->SetSharedMaterials({mDynamicMat});
}

// The rectangles

/// point * zw + xy lies between -1 and 1 inside the rectangle, which is given by its centre and half its size.
static Vector4 ToClipRange(const Vector4& cr) { return {-cr.x / cr.z, -cr.y / cr.w, 1 / cr.z, 1 / cr.w}; }

// Divides half the size by the width of the fade: a half width of 100 with a softness of 20 gives
// 5.
static Vector2 ToSharpness(const Vector4& cr, const Vector2& soft) {
    return {soft.x > 0 ? cr.z / soft.x : kHardEdgeSharpness, soft.y > 0 ? cr.w / soft.y : kHardEdgeSharpness};
}

void UIDrawCall::OnWillRenderObject() {
    // The hook is cleared before it is called, so it runs once even if the call leads back here.
    // It may still refill draw calls, so it goes before the materials are brought up to date.
    if (beforeNextRender) std::exchange(beforeNextRender, nullptr)();
    UpdateMaterials();
    // Called after UpdateMaterials, so the callback never gets a material that is about to be
    // replaced.
    if (onRender != nullptr) onRender(mDynamicMat ? mDynamicMat : mMaterial);
    if (!mDynamicMat || !panel || mClipCount == 0) return;

    const Matrix4x4 worldToPanel = cachedTransform()->worldToLocalMatrix();
    // The matrix is passed as one vector for each row, up to the number of row properties.
    for (int row = 0; row < WorldToPanel.Count(); ++row)
        mDynamicMat->SetVector(WorldToPanel[row], worldToPanel.GetRow(row));
    if (mTextureClip) {
        mDynamicMat->SetVector(ClipRange[0], ToClipRange(panel->drawCallClipRange));
        mDynamicMat->SetTexture(ClipTexture, clipTexture);
    } else if (mLegacyShader) {
        SetLegacyClipping();
    } else {
        SetNestedClipping();
    }
}

void UIDrawCall::SetLegacyClipping() {
    const Vector4 range = ToClipRange(panel->drawCallClipRange);
    // The rectangle travels in the main texture's offset and scale, which leaves room for one
    // region and none for an angle.
    mDynamicMat->SetMainTextureOffset({range.x, range.y});
    mDynamicMat->SetMainTextureScale({range.z, range.w});
    mDynamicMat->SetVector(ClipSharpness, ToSharpness(panel->drawCallClipRange, panel->clipSoftness()));
}

/// The rotation of the outer panel relative to the inner one, in degrees about z.
static float GetClipAngle(const Ref<UIPanel>& outer, const Ref<UIPanel>& inner) {
    // Angles of 1 and 359 degrees differ by -358, which really is a turn of 2, so the differences
    // are wrapped before use. A tilt about x or y is only reported; clipping goes on with the
    // angle about z.
    const Vector3 turn = outer->cachedTransform()->eulerAngles() - inner->cachedTransform()->eulerAngles();
    if (Mathf::Abs(BrixMath::WrapAngle(turn.x)) > kMostClipTilt ||
        Mathf::Abs(BrixMath::WrapAngle(turn.y)) > kMostClipTilt)
        Debug::LogWarning("A panel that is turned about x or y against a panel above it isn't clipped properly.",
                          inner);
    return BrixMath::WrapAngle(turn.z);
}

/// The length of the outer panel's units in those of the inner one.
static Vector2 GetClipScale(const Ref<UIPanel>& outer, const Ref<UIPanel>& inner) {
    // If the outer panel has a scale of 2 and the inner one of 1, the factor is 2: 50 units of the
    // outer panel cover 100 of the inner one.
    const Vector3 from = outer->cachedTransform()->lossyScale(), to = inner->cachedTransform()->lossyScale();
    return {from.x / to.x, from.y / to.y};
}

void UIDrawCall::SetNestedClipping() {
    int level = 0;
    // Goes from the panel outwards, so the innermost region gets level 0. Panels that don't clip
    // take up no level.
    for (Ref<UIPanel> clipper = panel; clipper; clipper = clipper->parentPanel()) {
        if (!clipper->hasClipping()) continue;
        Vector4 cr = clipper->drawCallClipRange;
        Vector2 soft = clipper->clipSoftness();
        float angle = 0;
        if (clipper != panel) {
            // The position of the drawn panel in the clipper's space. Subtracting it makes the
            // centre relative to the drawn panel: a centre at 30 with an origin at 10 and a scale
            // of 2 ends up at 40.
            const Vector3 origin =
                clipper->cachedTransform()->InverseTransformPoint(panel->cachedTransform()->position());
            const Vector2 scale = GetClipScale(clipper, panel);
            cr = {(cr.x - origin.x) * scale.x, (cr.y - origin.y) * scale.y, cr.z * scale.x, cr.w * scale.y};
            soft = Vector2::Scale(soft, scale);
            angle = GetClipAngle(clipper, panel);
        }
        SetClipping(level++, cr, soft, angle);
    }
}

void UIDrawCall::SetClipping(int index, const Vector4& cr, const Vector2& soft, float angle) {
    // The caller goes on counting past the last level. The outermost regions are dropped here, in
    // line with the capped count in FindVariant.
    if (index >= kMaxClipLevels) return;
    const Vector2 sharpness = ToSharpness(cr, soft);
    // The angle is negated on its way to radians: 90 degrees give a sine of -1 and a cosine of 0.
    // No rotation gives 0 and 1.
    const float radians = angle * -kRadiansPerDegree;
    mDynamicMat->SetVector(ClipRange[index], ToClipRange(cr));
    mDynamicMat->SetVector(ClipArgs[index], {sharpness.x, sharpness.y, Mathf::Sin(radians), Mathf::Cos(radians)});
}

} // namespace UlmarEngine::Brix
