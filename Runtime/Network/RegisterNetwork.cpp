#include "Runtime/Network/RegisterNetwork.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"

static void ForgetLevel() {
    if (GetNetworkManagerPtr()) GetNetworkManager().ForgetLevel();
}

void RegisterNetwork() {
    AddClassRegistrationCallbacks(
        NetworkManager::kClassID, ClassRegistry::AddClass<NetworkManager>,
        [] { GetGlobalHookList(GlobalHook::LevelUnloaded).Register(ForgetLevel); }, nullptr,
        [] { GetGlobalHookList(GlobalHook::LevelUnloaded).Unregister(ForgetLevel); });
    ClassRegistry::AddClass<MasterServerInterface>();
    ClassRegistry::AddClass<NetworkView>();
}
