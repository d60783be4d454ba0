#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/ModuleInterfaces.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Physics2D/Contacts/ContactFilter2D.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include <cassert>

static Physics2DManager* s_Manager;
static Solver2D::World* s_World;
static Solver2D::Body* s_GroundBody;
static constinit ContactFilter2D s_Filter;

Physics2DManager& GetPhysics2DManager() { return *s_Manager; }
Solver2D::World& GetPhysics2DWorld() {
    assert(IsMainThread());
    return *s_World;
}
Solver2D::Body& GetPhysics2DGroundBody() { return *s_GroundBody; }

static void CreateWorld(Vector2f gravity) {
    s_World = new Solver2D::World(gravity);
    s_World->SetContactListener(s_Manager->GetListener());
    s_World->SetContactFilter(s_Filter);
    s_GroundBody = s_World->CreateBody({});
}

static void DestroyWorld() {
    delete s_World;
    s_World = nullptr;
    s_GroundBody = nullptr;
}

static FilledSlots s_Slots;

void Physics2DGlobals::Initialize() {
    s_Manager = new Physics2DManager;
    SetIPhysics2D(s_Manager);
    CreateWorld(Physics2DSettings::kDefaultGravity);
    s_Slots.Fill(gPlayerLoopCallbacks.stepPhysics2D, [] { s_Manager->Simulate(); });
    s_Slots.Fill(gPlayerLoopCallbacks.interpolateBodies2D, [] { s_Manager->InterpolatePoses(); });
    GetGlobalHookList(GlobalHook::LevelUnloaded).Register(RecreateWorldIfEmpty);
}

void Physics2DGlobals::Shutdown() {
    if (!s_Manager) return; // the engine ended before Initialize
    GetGlobalHookList(GlobalHook::LevelUnloaded).Unregister(RecreateWorldIfEmpty);
    s_Slots.Clear();
    DestroyWorld();
    SetIPhysics2D(nullptr);
    delete s_Manager;
    s_Manager = nullptr;
}

void Physics2DGlobals::RecreateWorldIfEmpty() {
    // Joints need no check, as each has a second body.
    if (s_World->GetBodies().size() > 1 || !s_GroundBody->GetFixtures().empty()) return;
    const Vector2f gravity = s_World->gravity;
    DestroyWorld();
    CreateWorld(gravity);
    GetPhysics2DSettings().ApplySolverSettings();
}
