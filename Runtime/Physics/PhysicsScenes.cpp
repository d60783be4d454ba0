#include "Runtime/Physics/PhysicsScenes.h"
#include "Platform/Physics/Controller.h"
#include "Platform/Physics/Material.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Physics/KitServices.h"
#include "Runtime/Physics/PhysicsMessages.h"
#include <cassert>
#include <utility>

namespace {
/// The members are declared in the order in which they depend on each other.
struct RunningKit : Labeled<MemLabel::Physics> {
    NovodexAllocator allocator;
    ErrorStream errors;
    PhysicsMessages messages;
    std::unique_ptr<PhysicsKit::Sdk> sdk;
    std::unique_ptr<PhysicsKit::Scene> parkedScene;
    std::unique_ptr<PhysicsKit::Scene> mainScene;
    Vector<std::unique_ptr<PhysicsKit::Scene>, MemLabel::Physics> sideScenes;
    PhysicsKit::ControllerManager controllers;
};
enum ActorGroup { kSilent, kReportsEnterAndExit, kReportsStayToo };
} // namespace

static RunningKit* s_Kit = nullptr;

PhysicsKit::Sdk* GetPhysicsSDK() { return s_Kit ? s_Kit->sdk.get() : nullptr; }
PhysicsKit::Scene* GetPhysicsScene() { return s_Kit ? s_Kit->mainScene.get() : nullptr; }
PhysicsKit::Scene* GetParkedScene() { return s_Kit ? s_Kit->parkedScene.get() : nullptr; }

static RunningKit& GetRunningKit() {
    assert(s_Kit && "the physics kit isn't running");
    return *s_Kit;
}

PhysicsMessages& GetPhysicsMessages() { return GetRunningKit().messages; }
PhysicsKit::ControllerManager& GetControllerManager() { return GetRunningKit().controllers; }

PhysicsKit::Scene* CreateSideScene() {
    return GetRunningKit().sideScenes.emplace_back(s_Kit->sdk->CreateScene()).get();
}

void ReleaseSideScene(PhysicsKit::Scene* scene) {
    if (scene) std::erase_if(s_Kit->sideScenes, [=](const auto& own) { return own.get() == scene; });
}

int GetActorGroupForMessages(unsigned messagesMask) {
    if (messagesMask & kWantsOnCollisionStay) return kReportsStayToo;
    return messagesMask & kWantsOnCollisionEnterOrExit ? kReportsEnterAndExit : kSilent;
}

bool StartPhysicsKit() {
    auto kit = std::make_unique<RunningKit>();
    kit->sdk = PhysicsKit::Sdk::Create(kit->allocator, kit->errors);
    if (!kit->sdk) {
        LogDiagnostic("Couldn't load physics", 0, __FILE__, __LINE__, kReportFatal);
        return false;
    }
    kit->parkedScene = kit->sdk->CreateScene();
    s_Kit = kit.release();
    CreatePhysicsScenes();
    return true;
}

void CreatePhysicsScenes() {
    using namespace PhysicsKit;
    s_Kit->mainScene.reset(); // first, so that the new one takes over its pools
    s_Kit->mainScene = s_Kit->sdk->CreateScene();
    Scene& scene = *s_Kit->mainScene;

    constexpr unsigned kEvents[] = {0, kStartOfTouch | kEndOfTouch, kStartOfTouch | kEndOfTouch | kContinuingTouch};
    for (int first = kSilent; first <= kReportsStayToo; ++first)
        for (int second = first; second <= kReportsStayToo; ++second)
            scene.SetActorGroupPairFlags(first, second, kEvents[first] | kEvents[second]);
    s_Kit->messages.InstallSceneReports(scene);

    MaterialDesc material;
    scene.CreateMaterial(material); // kHoleMaterialIndex
    material.disableFriction = true;
    scene.CreateMaterial(material); // kFrictionlessMaterialIndex
}

void StopPhysicsKit() { delete std::exchange(s_Kit, nullptr); }
