#pragma once

namespace UlmarEngine::Brix {

void RegisterToolkitExamples();

} // namespace UlmarEngine::Brix
