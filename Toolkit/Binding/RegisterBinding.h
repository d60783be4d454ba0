#pragma once

namespace UlmarEngine::Brix {
void RegisterToolkitBinding();
}
