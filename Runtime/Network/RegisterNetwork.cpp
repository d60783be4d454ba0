#include "Runtime/Network/RegisterNetwork.h"
#include "Runtime/Network/MasterServerInterface.h"
#include "Runtime/Network/NetworkManager.h"
#include "Runtime/Network/NetworkView.h"

void RegisterNetwork() {
    ClassRegistry::AddClass<NetworkManager>();
    ClassRegistry::AddClass<MasterServerInterface>();
    ClassRegistry::AddClass<NetworkView>();
}
