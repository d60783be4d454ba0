#pragma once

namespace UlmarEngine {
void RegisterInputTypes();
}
