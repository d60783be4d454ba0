#pragma once
#include <map>
#include <memory>
#include <string>

/// How areas below the network's own reach it: posts the body, and goes on for as long as the result is kept. Null
/// while the engine has no network.
using PostToWeb = std::shared_ptr<void> (*)(const std::string& url, const std::string& body,
                                            const std::map<std::string, std::string>& headers);
inline constinit PostToWeb postToWeb = nullptr;
