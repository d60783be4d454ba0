#include "Runtime/TextLayout/RegisterTextLayout.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/TextLayout/TextMeshGenerator.h"

void RegisterTextLayout() {
    FlushTextMeshGeneratorCache();
    Font::flushTextMeshGeneratorCache = FlushTextMeshGeneratorCache;
    gPlayerLoopCallbacks.freeUnusedGUIObjects = UpdateTextMeshGeneratorCache;
    gPlayerLoopCallbacks.emptyTextMeshCache = FlushTextMeshGeneratorCache;
}
