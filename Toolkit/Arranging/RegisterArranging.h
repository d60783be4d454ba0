#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitArranging();

} // namespace UlmarEngine::Brix
