#include "Runtime/Web/RegisterWeb.h"
#include "Runtime/Core/StartupShutdown.h"
#include "Runtime/Modules/WebRequests.h"
#include "Runtime/Web/WWW.h"

static std::shared_ptr<void> Post(const std::string& url, const std::string& body, const WWWHeaders& headers) {
    const std::span bytes(reinterpret_cast<const uint8_t*>(body.data()), body.size());
    return std::make_shared<CountedRef<WWW>>(WWW::Create(url.c_str(), bytes, headers));
}

void RegisterWeb() {
    postToWeb = Post;
    RegisterStartupShutdownCallbacks(nullptr, [] { postToWeb = nullptr; });
}
