#pragma once
#include <cstddef>
#include <cstdint>
#include <map>
#include <span>
#include <string>

// The interface between a web request of the engine and the shell's connection that carries it
// (Classes/Ulmar/WWWConnection.h). For the main thread, except for the lock and the data that it guards.

class UlmarWWWConnectionDelegate;
class iPhoneWWW;
using WWWHeaders = std::map<std::string, std::string>;

// What the engine asks of the shell.
UlmarWWWConnectionDelegate* UlmarWWWConnectionOpenGet(iPhoneWWW& request, const WWWHeaders& headers, const char* url);
UlmarWWWConnectionDelegate* UlmarWWWConnectionOpenPost(iPhoneWWW& request, const WWWHeaders& headers, const char* url,
                                                       std::span<const uint8_t> body);
void UlmarWWWConnectionDestroy(UlmarWWWConnectionDelegate* connection);
const char* UlmarWWWConnectionURL(const UlmarWWWConnectionDelegate* connection); // without user and password
bool UlmarWWWConnectionIsOver(const UlmarWWWConnectionDelegate* connection);     // true if no more events will come
/// Takes effect when the next data arrives.
void UlmarWWWConnectionAbort(UlmarWWWConnectionDelegate* connection);
void UlmarWWWConnectionGiveWay(UlmarWWWConnectionDelegate* connection);

// The data may be moved as it grows, so other threads read it under the lock.
void UlmarWWWConnectionLock(UlmarWWWConnectionDelegate* connection);
void UlmarWWWConnectionUnlock(UlmarWWWConnectionDelegate* connection);
const uint8_t* UlmarWWWConnectionData(const UlmarWWWConnectionDelegate* connection); // null before the first bytes
size_t UlmarWWWConnectionDataLength(const UlmarWWWConnectionDelegate* connection);

// What the shell tells the engine, between frames.
void UlmarWWWBodySent(iPhoneWWW& request, uint32_t totalWritten, uint32_t totalExpected);
void UlmarWWWStatusRefused(iPhoneWWW& request, int status, const char* reason);
void UlmarWWWResponseReceived(iPhoneWWW& request, int status, uint32_t expectedLength, const char* headers);
void UlmarWWWDataReceived(iPhoneWWW& request, uint32_t receivedLength, uint32_t expectedLength);
void UlmarWWWFinished(iPhoneWWW& request);
void UlmarWWWFailed(iPhoneWWW& request, const char* description);
