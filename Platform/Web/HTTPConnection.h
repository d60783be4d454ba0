#pragma once
#include "Platform/Web/URLConnection.h"

namespace Web {
std::unique_ptr<URLConnection> OpenHTTPConnection(URLRequest request, URLConnectionDelegate& delegate);
} // namespace Web
