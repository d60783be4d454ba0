#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitScrolling();

} // namespace UlmarEngine::Brix
