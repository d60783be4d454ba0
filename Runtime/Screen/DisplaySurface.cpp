#include "Runtime/Screen/DisplaySurface.h"
#include <map>

static std::map<int, const DisplaySurfaceRoutines*> s_Routines;

const DisplaySurfaceRoutines* GetDisplaySurfaceRoutines(int api) {
    auto found = s_Routines.find(api);
    return found == s_Routines.end() ? nullptr : found->second;
}

void SetDisplaySurfaceRoutines(int api, const DisplaySurfaceRoutines* routines) { s_Routines[api] = routines; }
