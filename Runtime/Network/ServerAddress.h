#pragma once
#include "Runtime/Network/NetworkMessageID.h"

/// One of the outside services that players meet through. None is built in: the bundle's Info.plist names its host.
struct NetworkService {
    const char* hostSetting;
    uint16_t defaultPort;
    const char* unresolvedError;

    constexpr PeerAddress GetUnresolvedAddress() const { return {0, defaultPort}; }
};

inline constexpr NetworkService kMasterServerService = {
    "Ulmar_MasterServerHost", 23466,
    "Cannot resolve master server address, you must be connected to the internet before using it or set the address to "
    "something accessible to you."};
inline constexpr NetworkService kProxyService = {
    "Ulmar_ProxyHost", 10746,
    "Cannot resolve proxy address, make sure you are connected to the internet before connecting to a server."};
inline constexpr NetworkService kFacilitatorService = {
    "Ulmar_FacilitatorHost", 50005,
    "Cannot resolve the NAT facilitator's address: set Ulmar_FacilitatorHost in Info.plist."};
inline constexpr NetworkService kConnectionTesterService = {
    "Ulmar_ConnectionTesterHost", 10737,
    "Cannot resolve the connection tester's address: set Ulmar_ConnectionTesterHost in Info.plist."};

/// Fills in an IP that is still 0, or reports the service's error.
void ResolveServerAddress(PeerAddress& address, const NetworkService& service);
