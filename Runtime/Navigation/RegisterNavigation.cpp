#include "Runtime/Navigation/RegisterNavigation.h"
#include "Runtime/Navigation/NavMesh.h"
#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Navigation/NavMeshLayers.h"
#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Navigation/NavMeshObstacle.h"
#include "Runtime/Navigation/NavMeshSettings.h"
#include "Runtime/Navigation/OffMeshLink.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"

void RegisterNavigation() {
    ClassRegistry::AddClass<NavMeshLayers>();
    ClassRegistry::AddClass<NavMesh>();
    ClassRegistry::AddClass<NavMeshAgent>();
    AddClassRegistrationCallbacks(NavMeshSettings::kClassID, ClassRegistry::AddClass<NavMeshSettings>,
                                  CreateNavMeshManager, nullptr, DestroyNavMeshManager);
    ClassRegistry::AddClass<OffMeshLink>();
    ClassRegistry::AddClass<NavMeshObstacle>();

    AddClassMessageHandler<NavMeshAgent, &NavMeshAgent::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<NavMeshObstacle, &NavMeshObstacle::TransformChanged>(kOnTransformChanged);
    AddClassMessageHandler<NavMeshObstacle, &NavMeshObstacle::VelocityChanged>(kOnDidVelocityChange);
}
