#pragma once
#include <map>
#include <memory>
#include <string>

/// Posts a body to a URL, for areas below Runtime/Web. Dropping the result cancels the request. Null
/// while the engine has no network.
using PostToWeb = std::shared_ptr<void> (*)(const std::string& url, const std::string& body,
                                            const std::map<std::string, std::string>& headers);
inline constinit PostToWeb postToWeb = nullptr;
