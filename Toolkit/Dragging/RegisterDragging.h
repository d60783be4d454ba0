#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitDragging();

} // namespace UlmarEngine::Brix
