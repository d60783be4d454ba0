#include "Runtime/TextAssets/RegisterTextAssets.h"
#include "Runtime/TextAssets/ScriptMapper.h"
#include "Runtime/TextAssets/TextAsset.h"

void RegisterTextAssets() {
    ClassRegistry::AddClass<TextAsset>();
    ClassRegistry::AddClass<ScriptMapper>();
}
