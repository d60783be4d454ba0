#include "Runtime/Particles/RegisterParticles.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Meshes/Mesh.h"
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

static void Install() {
    ParticleSystem::InitializeClass();
    PlayerLoopCallbacks& frame = gPlayerLoopCallbacks;
    frame.beginParticles = ParticleSystem::BeginUpdateAll;
    frame.updateParticleEmitters = ParticleEmitter::UpdateAllEmitters;
    frame.finishParticles = ParticleSystem::EndUpdateAll;
    RenderManager::syncParticleJobs = ParticleSystem::SyncJobs;
    MeshFilter::assignMeshToEmitter = AssignMeshToEmitter;
}

static void Uninstall() {
    PlayerLoopCallbacks& frame = gPlayerLoopCallbacks;
    frame.beginParticles = frame.updateParticleEmitters = frame.finishParticles = frame.Nothing;
    RenderManager::syncParticleJobs = nullptr;
    MeshFilter::assignMeshToEmitter = nullptr;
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
