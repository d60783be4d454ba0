#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/DateTime.h"

namespace UlmarEngine {

struct SystemClock {
    static DateTime now() { return DateTime::Now(); } ///< local time
};

} // namespace UlmarEngine
