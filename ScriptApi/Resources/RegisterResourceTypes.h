#pragma once

namespace UlmarEngine {
void RegisterResourceTypes();
}
