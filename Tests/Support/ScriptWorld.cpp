/*
 * Sets up the object model for a test and plays the script part of a frame by hand. The basic
 * areas are registered ahead of the caller's, and RunFrame alternates between behaviour managers
 * and delayed calls.
 */
#include "Tests/Support/ScriptWorld.h"
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Objects/Managers/BehaviourManager.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Objects/Messages/DelayedCallManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Scripting/RegisterScripting.h"
#include "Runtime/TextAssets/RegisterTextAssets.h"

ScriptWorld::ScriptWorld(std::vector<void (*)()> areas) {
    areas.insert(areas.begin(), {RegisterObjects, RegisterTextAssets, RegisterScripting, BindCore});
    m_Model = std::make_unique<ObjectModel>(areas);
    PlayerLoadGlobalManagers(""); // all with their defaults
}
// Defined here because unique_ptr needs the complete ObjectModel to delete it.
ScriptWorld::~ScriptWorld() = default;

void ScriptWorld::RunFrame(double seconds) {
    DelayedCallManager& delayedCalls = GetDelayedCallManager();
    // Time moves first, so that the updates below see this frame's clock.
    delayedCalls.SetTime(time += seconds, ++frame);
    delayedCalls.Update(kRunAtFrameStart);
    GetFixedBehaviourManager().Update();
    delayedCalls.Update(kRunInFixedUpdate);
    GetBehaviourManager().Update();
    delayedCalls.Update(kRunInUpdate);
    GetLateBehaviourManager().Update();
    delayedCalls.Update(kRunInUpdate);
    delayedCalls.Update(kRunAfterRendering);
    // Comes last, when no manager is still going through its objects.
    FreeDestroyedObjects();
}
