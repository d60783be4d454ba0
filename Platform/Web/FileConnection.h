#pragma once
#include "Platform/Web/URLConnection.h"

namespace Web {
std::unique_ptr<URLConnection> OpenFileConnection(std::string path, URLConnectionDelegate& delegate);
} // namespace Web
