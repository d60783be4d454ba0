#include "Tests/Support/ScriptWorld.h"
#include "Runtime/Objects/BehaviourManager.h"
#include "Runtime/Objects/DelayedCallManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Scripting/RegisterScripting.h"

static std::vector<ObjectModel::Area> AndMore(std::vector<ObjectModel::Area> areas) {
    areas.insert(areas.begin(), {RegisterObjects, RegisterScripting});
    return areas;
}

ScriptWorld::ScriptWorld(std::vector<ObjectModel::Area> moreAreas) : m_Model(AndMore(std::move(moreAreas))) {}
ScriptWorld::~ScriptWorld() = default;

void ScriptWorld::RunDelayedCalls(unsigned modes) { GetDelayedCallManager().Update(modes); }

void ScriptWorld::RunFrame(double seconds) {
    time += seconds;
    GetDelayedCallManager().SetTime(time, ++frame);
    RunDelayedCalls(kRunAtFrameStart);
    GetFixedBehaviourManager().Update();
    RunDelayedCalls(kRunInFixedUpdate);
    GetBehaviourManager().Update();
    RunDelayedCalls(kRunInUpdate);
    GetLateBehaviourManager().Update();
    RunDelayedCalls(kRunInUpdate);
    RunDelayedCalls(kRunAfterRendering);
    FreeDestroyedObjects();
}
