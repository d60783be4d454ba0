#include "Runtime/MeshRenderers/AnimatorBones.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/IAnimation.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/KnownClasses.h"
#include <cassert>

bool AnimatorBones::BindToAnimator(const GameObject& gameObject, const Mesh& mesh) {
    const size_t boneCount = mesh.GetBindposes().size();
    if (m_Animator && m_SkeletonIndices.size() == boneCount) return true;
    ReleaseAnimatorBinding();
    if (mesh.GetBoneNameHashes().size() != boneCount) {
        ReportErrorAbout(mesh.GetInstanceID(), "Bones do not match bindpose.");
        return false;
    }
    Component* animator = gameObject.FindComponentInParents(KnownClasses::kAnimator);
    if (!animator || !GetIAnimation()) return false;

    m_SkeletonIndices.resize(boneCount);
    if (!GetIAnimation()->GetBoneSkeletonIndices(*animator, mesh.GetBoneNameHashes(), m_SkeletonIndices.data()))
        return false;
    m_Animator = animator;
    animator->AddEventListener(OnAnimatorEvent, this);
    return true;
}

void AnimatorBones::ReleaseAnimatorBinding() {
    if (m_Animator) m_Animator->RemoveEventListener(OnAnimatorEvent, this);
    m_Animator = nullptr;
    m_SkeletonIndices.clear();
}

void AnimatorBones::OnAnimatorEvent(void* self, Object&, ObjectEvent event) {
    if (event == ObjectEvent::LostBindings || event == ObjectEvent::WillBeDestroyed)
        static_cast<AnimatorBones*>(self)->ReleaseAnimatorBinding();
}

bool AnimatorBones::GetBoneWorldMatrices(Matrix4x4f* matrices) const {
    assert(m_Animator);
    return GetIAnimation()->CalculateBoneWorldMatrices(*m_Animator, m_SkeletonIndices, matrices);
}

bool AnimatorBones::FillPose(SkinMatricesJobData& job) const {
    assert(m_Animator);
    job.pose = GetIAnimation()->GetGlobalSpaceSkeletonPose(*m_Animator);
    if (!job.pose) return false;
    job.baseMatrix = GetIAnimation()->GetMoveSincePose(*m_Animator);
    job.boneIndices = m_SkeletonIndices.data();
    job.boneCount = int(m_SkeletonIndices.size());
    return true;
}
