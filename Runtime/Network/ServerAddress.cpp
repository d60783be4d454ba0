#include "Runtime/Network/ServerAddress.h"
#include "Platform/App/Application.h"
#include "Runtime/Core/Report.h"

void ResolveServerAddress(PeerAddress& address, const NetworkService& service) {
    if (address.ip != 0) return;
    address.ip = NetKit::ResolveHostName(App::GetBundleInfo()[service.hostSetting].ToText());
    if (address.ip == 0) ReportError("%s", service.unresolvedError);
}
