#include "Runtime/TextLayout/RegisterTextLayout.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/TextLayout/TextMeshGenerator.h"

void RegisterTextLayout() {
    Font::flushTextMeshGeneratorCache = FlushTextMeshGeneratorCache;
    gPlayerLoopCallbacks.freeUnusedGUIObjects = UpdateTextMeshGeneratorCache;
    gPlayerLoopCallbacks.emptyTextMeshCache = FlushTextMeshGeneratorCache;
    AddClassRegistrationCallbacks(Font::kClassID, nullptr, nullptr, nullptr, FlushTextMeshGeneratorCache);
}
