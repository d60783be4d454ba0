#include "Runtime/Particles/RegisterParticles.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Particles/Legacy/MeshSurfaceParticleEmitter.h"
#include "Runtime/Particles/Legacy/ParticleAnimator.h"
#include "Runtime/Particles/ParticleSystem.h"
#include "Runtime/Particles/Rendering/DrawnParticles.h"
#include "Runtime/Particles/Rendering/ParticleSystemRenderer.h"

static void AssignMeshToEmitter(GameObject& gameObject, PPtr<Mesh> mesh) {
    if (auto* emitter = gameObject.FindComponent<MeshSurfaceParticleEmitter>()) emitter->SetMesh(mesh);
}

static FilledSlots s_Slots;

static void Install() {
    ParticleSystem::InitializeClass();
    s_Slots.Fill(gPlayerLoopCallbacks.beginParticles, ParticleSystem::BeginUpdateAll);
    s_Slots.Fill(gPlayerLoopCallbacks.updateParticleEmitters, ParticleEmitter::UpdateAllEmitters);
    s_Slots.Fill(gPlayerLoopCallbacks.finishParticles, ParticleSystem::EndUpdateAll);
    s_Slots.Fill(RenderManager::syncParticleJobs, ParticleSystem::SyncJobs);
    s_Slots.Fill(MeshFilter::assignMeshToEmitter, AssignMeshToEmitter);
}

static void Uninstall() {
    s_Slots.Clear();
    ParticleSystem::CleanupClass();
    ParticleEmitter::CleanupClass();
    ParticleAnimator::CleanupClass();
}

template <class T> static void ListenToMeshes() {
    AddClassMessageHandler<T, &T::OnDidModifyMesh>(kOnDidModifyMesh);
    AddClassMessageHandler<T, &T::OnDidModifyMeshDelete>(kOnDidModifyMeshDelete);
}

void RegisterParticles() {
    AddClassRegistrationCallbacks(ParticleSystem::kClassID, ClassRegistry::AddClass<ParticleSystem>, Install, nullptr,
                                  Uninstall);
    AddClassRegistrationCallbacks(ParticleSystemRenderer::kClassID, ClassRegistry::AddClass<ParticleSystemRenderer>,
                                  nullptr, nullptr, DrawnParticles::FreeScratchMemory);
    ListenToMeshes<ParticleSystem>();
    ListenToMeshes<ParticleSystemRenderer>();
}
