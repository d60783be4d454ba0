#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/DateTime.h"

namespace UlmarEngine {

struct SystemClock {
    static DateTime now() { return DateTime::Now(); } ///< of this place
};

} // namespace UlmarEngine
